/*
 * Turns the driver's function list into weak C definitions that hand their own name to NoteCall
 * and return its result, so that a strong definition elsewhere wins without a clash.
 */
#include "standins/siappdll/StandInDriver.h"

// Every entry point that Device.cpp doesn't define only notes its call.
#define KX_IDLE_ENTRY(name, ...)                                                                                       \
    extern "C" [[gnu::weak]] int name()                                                                                \
    {                                                                                                                  \
        return NoteCall(#name);                                                                                        \
    }
KX_SPACE_MOUSE_FUNCTIONS(KX_IDLE_ENTRY)
