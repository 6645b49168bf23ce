#pragma once

#include "kxOrvexCollisionChecker/session/Callback.h"
#include "kxOrvexCollisionChecker/session/SessionReport.h"
#include "kxOrvexCollisionChecker/session/VisualizationParameters.h"

namespace session
{
class LogInput;
}

/// The player of a session log: it builds a checker like the one that was recorded, and makes the same calls on it.
/// A player plays once, by one of the Play operations or by PreparePlay and Next. Its copies go on with the same
/// replay.
///
/// Nothing is caught: a call that the checker refused when it was recorded throws again, and Next may then go on with
/// the following one. A log that is cut off ends in kxmiscException 2018.
class kxOrvexCollCheckingSessionDeserializer
{
public:
    using Callback = session::Callback;
    using SessionReport = session::SessionReport;
    using VisualizationParameters = session::VisualizationParameters;
    class SessionLogger;

    /// Loads the whole file. Without one there is nothing to play, which only Next takes as an error.
    /// misc::kxException 2335 for a version that can't be read. The handler, which may be empty, hears the events.
    kxOrvexCollCheckingSessionDeserializer(const misc::kxstring& fileName,
                                           misc::kxAutoPointer<kxOrvexCollisionCheckerNotificationHandler> handler);
    kxOrvexCollCheckingSessionDeserializer(const kxOrvexCollCheckingSessionDeserializer&);
    kxOrvexCollCheckingSessionDeserializer& operator=(const kxOrvexCollCheckingSessionDeserializer&);
    ~kxOrvexCollCheckingSessionDeserializer();

    /// From the next record on. An empty pointer gives the calls back to the checker.
    void SetCallBack(const misc::kxAutoPointer<Callback>& callback) { m_callback = callback; }
    /// Sets the checker's number of parallel checks, until the log sets its own. 0 leaves it alone.
    void SetMaxNumberOfThreads(int count);

    /// Builds the checker. That records as any other does, until the player is gone, but never onto the played file.
    void PreparePlay(const misc::kxstring& defaultLogFile = {});
    /// Replays one record. False at the end of the log.
    bool Next();

    void Play(const misc::kxstring& defaultLogFile = {});
    const SessionReport LoggedPlay();
    /// Shows the scene in the debug viewer after checks and motions, and goes on when the user closes the window.
    /// misc::kxException without a display.
    void VisualPlay(misc::kxAutoPointer<VisualizationParameters> parameters);

private:
    // RecordReplay.cpp
    void ReplayRecord(std::uint32_t id);
    template <class Layout, class Call, class Mirror>
    void Replay(Call call, Mirror mirror);
    void ReplayCheck();
    void ReplayMotion();

    misc::kxAutoPointer<session::LogInput> m_log; ///< empty without a file
    misc::kxstring m_fileName;
    misc::kxAutoPointer<kxOrvexCollisionChecker> m_checker;
    misc::kxAutoPointer<kxOrvexCollisionCheckerNotificationHandler> m_handler;
    misc::kxAutoPointer<SessionLogger> m_logger;
    misc::kxAutoPointer<Callback> m_callback;
    int m_maxNumberOfThreads = 0;
};
