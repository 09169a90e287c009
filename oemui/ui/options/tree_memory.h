// What a tree of options refers to lies on the core's heap, and goes with the tree.
#pragma once

#include <prcomoem.h>
#include <algorithm>
#include <string_view>

/// Zero-filled room for that many; null when memory is short.
template <class T>
T* treeMemory(HANDLE heap, std::size_t count = 1) {
    return static_cast<T*>(HeapAlloc(heap, HEAP_ZERO_MEMORY, count * sizeof(T)));
}
/// A copy in room for at least that many characters, its end among them.
inline WCHAR* treeText(HANDLE heap, std::u16string_view text, std::size_t room = 0) {
    auto* const copy = treeMemory<WCHAR>(heap, std::max(room, text.size() + 1));
    if (copy) text.copy(copy, text.size());
    return copy;
}
