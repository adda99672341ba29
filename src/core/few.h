// Sorts a few elements within a frame, which must not allocate memory.
#pragma once
#include <algorithm>

// Like std::stable_sort, but in place.
template <class T, class Before> void Few_Sort(T* first, T* last, Before before) {
    for (T* next = first; next != last; ++next) std::rotate(std::upper_bound(first, next, *next, before), next, next + 1);
}
