#pragma once

#include <limits>

/// The allocation of this thread that fails, counted down; negative for none. It works for the whole
/// test program, whose operator new knows it.
extern thread_local long failingAllocation;

/// Does the work again and again, each time with another allocation failing, until none is left to fail.
/// Returns how often one did. With a density only one in (i / density) is tried about the allocation i.
template <class Work>
int ForEachFailingAllocation(const Work& work, int density = std::numeric_limits<int>::max())
{
    int count = 0;
    for (int i = 0;; i += 1 + i / density, ++count)
    {
        failingAllocation = i;
        work();
        const bool failed = failingAllocation < 0;
        failingAllocation = -1;
        if (!failed)
            return count;
    }
}
