// For a handful of things in a frame, which must not allocate.
#pragma once
#include <algorithm>

// As std::stable_sort, but in place.
template <class T, class Before> void Few_Sort(T* first, T* last, Before before) {
    for (T* next = first; next != last; ++next) std::rotate(std::upper_bound(first, next, *next, before), next, next + 1);
}
