#pragma once

#include "misc/input/capture/SpaceMouseDriver.h"

/// What a test sees of the stand-in driver, and tells it.
struct StandInDriver
{
    /// A message with this number carries an event: l points to a Report.
    static constexpr std::uint32_t reportMessage = 0xC001;
    /// Every call sets the error variable to the number of calls so far.
    static constexpr int idleResult = 7;

    struct Report
    {
        misc::spaceMouse::Event::Type type;
        misc::spaceMouse::Axes translation{};
        misc::spaceMouse::Axes rotation{};
        int pressed = -1;
        int released = -1;
    };

    bool isPluggedIn = true;
    void (*onCall)(const char* name) = nullptr;
};

extern "C" StandInDriver standInDriver;
int NoteCall(const char* name);
