#pragma once

#include "kxOrvexCollisionChecker/session/SessionLogFormat.h"

/// Writes the session log of one checker. A file that can't be made or written throws kxmiscException 2149, then and
/// with every later record. A record that fails for another reason leaves no trace.
class SessionRecorder
{
public:
    SessionRecorder(const session::LogFile& file, double tolerance, const std::set<double>& additionalDepthThresholds,
                    double safetyDistance, bool enableComponentsChecking, bool supportDynamicCollision,
                    bool dynamicCollisionEnabled);
    /// Ends the log, if it can.
    ~SessionRecorder();

    /// The layout is one of SessionLogFormat.h.
    template <class Layout, class... Argument>
    void Write(const Argument&... arguments)
    {
        m_log.BeginRecord();
        m_log.basic << Layout::id;
        Layout::Write(m_log, arguments...);
        m_log.EndRecord();
    }

private:
    session::LogOutput m_log;
};
