#pragma once
#include "engine/data/Fields.h"

#include <algorithm>
#include <vector>

namespace zento {

// A value for each enumerator, authored as two lists. The enumeration has a NamesOf.
template <engine::NamedEnum E, class T> class EnumMap {
public:
    EnumMap() { Complete(); }

    T& operator[](E key) {
        const size_t place = size_t(std::find(m_enums.begin(), m_enums.end(), key) - m_enums.begin());
        if (place == m_enums.size()) {
            m_enums.push_back(key);
            m_values.emplace_back();
        }
        return m_values[place];
    }
    const std::vector<E>& Keys() const { return m_enums; }

    void Describe(engine::Fields& fields) {
        fields("m_enums", m_enums)("m_values", m_values);
        Complete();
    }

private:
    void Complete() {
        m_values.resize(m_enums.size());
        for (const engine::EnumName& name : NamesOf(E{})) (*this)[E(name.value)];
    }
    std::vector<E> m_enums;
    std::vector<T> m_values;
};

} // namespace zento
