// Sorts a few elements without allocating memory.
#pragma once
#include <algorithm>

// Equal elements keep their order.
template <class T, class Before> void Few_Sort(T* first, T* last, Before before) {
    for (T* next = first; next != last; ++next) std::rotate(std::upper_bound(first, next, *next, before), next, next + 1);
}
