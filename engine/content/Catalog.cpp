#include "engine/content/Catalog.h"

#include "engine/content/Assets.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"

#include <algorithm>

namespace engine {

std::span<const EnumName> NamesOf(ContentType) {
    static constexpr EnumName names[] = {{0, "scene"}, {1, "template"}, {2, "texture"}, {3, "sprite"}, {4, "material"}, {5, "clip"}, {6, "data"}};
    return names;
}

void ContentBundle::Describe(Fields& fields) { fields("name", name)("file", file)("size", size)("sha256", sha256)("needs", needs)("isBuiltIn", isBuiltIn); }
void ContentLocation::Describe(Fields& fields) { fields("key", key)("type", type)("path", path)("bundle", bundle); }
void Catalog::Describe(Fields& fields) { fields("bundles", bundles)("keys", keys); }

static bool IsPlainName(const std::string& name) {
    return !name.empty() && name.size() <= 100 &&
           std::all_of(name.begin(), name.end(), [](unsigned char c) { return c < 128 && (std::isalnum(c) || c == '_' || c == '-'); });
}

static bool IsDigest(const std::string& text) { return text.size() == 64 && text.find_first_not_of("0123456789abcdef") == std::string::npos; }

// What is wrong with a catalog. Its names become file names, so nothing is taken on trust.
static std::string FaultOf(const Catalog& catalog) {
    for (const ContentBundle& bundle : catalog.bundles)
        if (!IsPlainName(bundle.name) || !IsSafeRelativePath(bundle.file) || bundle.size <= 0 || !IsDigest(bundle.sha256))
            return "the bundle \"" + bundle.name + "\" is not described soundly";
    for (const ContentLocation& location : catalog.keys)
        if (location.key.empty() || !IsSafeRelativePath(location.path)) return "the key \"" + location.key + "\" leads to no usable path";
    return {};
}

std::shared_ptr<const Catalog> Catalog::Read(const std::string& json, const std::string& address) {
    const ParsedJson parsed = ParseJson(json);
    const auto catalog = std::make_shared<Catalog>();
    FieldReader reader("the catalog " + address);
    if (parsed && parsed.value.IsObject()) reader.Read(parsed.value, *catalog);
    else reader.Fail(parsed ? "this is no catalog" : parsed.error);
    if (reader.errors.empty())
        if (const std::string fault = FaultOf(*catalog); !fault.empty()) reader.Fail(fault);
    LogReadErrors(reader);
    if (!reader.errors.empty()) return nullptr;
    catalog->address = address;
    for (ContentBundle& bundle : catalog->bundles) bundle.address = ResolveAddress(address, bundle.file);
    return catalog;
}

const ContentBundle* Catalog::FindBundle(const std::string& name) const {
    const auto found = std::find_if(bundles.begin(), bundles.end(), [&](const ContentBundle& bundle) { return bundle.name == name; });
    return found == bundles.end() ? nullptr : &*found;
}

std::string ResolveAddress(const std::string& base, const std::string& place) {
    if (place.find("://") != std::string::npos) return place;
    return base.substr(0, base.rfind('/') + 1) + place;
}

} // namespace engine
