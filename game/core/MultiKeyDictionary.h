#pragma once
#include <map>

namespace zento {

// Values by two keys.
template <class K1, class K2, class V> class MultiKeyDictionary {
public:
    std::map<K2, V>& operator[](const K1& key) { return values[key]; }
    bool ContainsKey(const K1& first, const K2& second) const {
        const auto inner = values.find(first);
        return inner != values.end() && inner->second.count(second);
    }

private:
    std::map<K1, std::map<K2, V>> values;
};

} // namespace zento
