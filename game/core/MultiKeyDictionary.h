#pragma once
#include <map>

namespace zento {

// A map in which two keys together identify a value.
template <class K1, class K2, class V> class MultiKeyDictionary {
public:
    std::map<K2, V>& operator[](const K1& key) { return values[key]; }
    bool ContainsKey(const K1& firstKey, const K2& secondKey) const {
        const auto innerMap = values.find(firstKey);
        return innerMap != values.end() && innerMap->second.contains(secondKey);
    }

private:
    std::map<K1, std::map<K2, V>> values;
};

} // namespace zento
