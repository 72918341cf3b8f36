#pragma once
#include "engine/data/Fields.h"

#include <algorithm>
#include <vector>

namespace zento {

// A map that has a value for each name of an enumeration. Templates contain two lists: the names, and their values. Names that aren't in the list
// get a default value.
template <engine::NamedEnum E, class T> class EnumMap {
public:
    EnumMap() { AddMissingKeys(); }

    T& operator[](E key) {
        const size_t index = size_t(std::find(m_enums.begin(), m_enums.end(), key) - m_enums.begin());
        const bool isNewKey = index == m_enums.size();
        if (isNewKey) {
            m_enums.push_back(key);
            m_values.emplace_back();
        }
        return m_values[index];
    }
    const std::vector<E>& Keys() const { return m_enums; }

    void Describe(engine::Fields& fields) {
        fields("m_enums", m_enums)("m_values", m_values);
        AddMissingKeys();
    }

private:
    void AddMissingKeys() {
        m_values.resize(m_enums.size());
        for (const engine::EnumName& name : NamesOf(E{})) (*this)[E(name.value)];
    }
    std::vector<E> m_enums;  // the keys
    std::vector<T> m_values; // in the same order
};

} // namespace zento
