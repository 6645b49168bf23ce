#pragma once

#include "kxOrvexCollisionChecker/session/SessionLogger.h"
#include "support/Bytes.h"
#include "support/CheckerHost.h"
#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"

using Player = kxOrvexCollCheckingSessionDeserializer;

/// A folder for logs, and an ear for their replays.
class SessionTest : public testing::Test
{
protected:
    static constexpr std::uint32_t endMarker = 100000;

    Bytes Read(const std::string& name) const
    {
        const std::string text = folder.Read(name);
        return {{text.begin(), text.end()}};
    }

    Player Load(const Bytes& log) const
    {
        folder.Write("loaded", {log.begin(), log.end()});
        return Player(folder("loaded"), ear);
    }

    /// What a recorder makes of the log's calls.
    Bytes Rerecord(const Bytes& log) const
    {
        Load(log).Play(folder("again"));
        return Read("again");
    }

    const TemporaryFolder folder;
    const misc::kxAutoPointer<host::Ear> ear{new host::Ear};
};
