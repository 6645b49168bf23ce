#pragma once

/// The allocation of this thread that fails, counted down; negative for none. It works for the whole
/// test program, whose operator new knows it.
extern thread_local long failingAllocation;

/// Does the work again and again, each time with another allocation failing, until none is left to fail.
/// Returns how often one did.
template <class Work>
int ForEachFailingAllocation(const Work& work)
{
    for (int i = 0;; ++i)
    {
        failingAllocation = i;
        work();
        const bool failed = failingAllocation < 0;
        failingAllocation = -1;
        if (!failed)
            return i;
    }
}
