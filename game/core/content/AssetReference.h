#pragma once
#include "engine/data/Fields.h"

#include <string>

namespace zento {

// A field of a template that refers to an asset. Templates contain only the content key of the asset.
struct AssetReference {
    std::string key;
    const std::string& RuntimeKey() const { return key; }
    explicit operator bool() const { return !key.empty(); }
    bool operator==(const AssetReference&) const = default;
};

} // namespace zento

namespace engine {

template <> struct FieldCodec<zento::AssetReference> {
    static void Read(const Value& value, zento::AssetReference& target, FieldReader& reader) { reader.Read(value, target.key); }
    static Value Write(const zento::AssetReference& source) { return source.key; }
};

} // namespace engine
