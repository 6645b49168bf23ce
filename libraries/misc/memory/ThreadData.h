#pragma once

namespace misc
{

/// The calling thread's own T, made when first asked for. It goes with the thread, but static objects are destroyed
/// later, on the thread that ends the process: one that still asks gets another T, which stays.
template <class T>
T& GetThreadData()
{
    thread_local T* data = nullptr;
    struct Owner
    {
        Owner() { data = &own; }
        ~Owner() { data = nullptr; }
        T own;
    };
    thread_local Owner owner;
    if (!data)
        data = new T;
    return *data;
}

} // namespace misc
