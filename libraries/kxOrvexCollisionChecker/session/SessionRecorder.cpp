/*
 * Opens a session log with its header when the recorder is constructed and ends it with a marker
 * when it is destroyed; the records in between come from Write.
 */
#include "kxOrvexCollisionChecker/session/SessionRecorder.h"

SessionRecorder::SessionRecorder(const session::LogFile& file, double tolerance,
                                 const std::set<double>& additionalDepthThresholds, double safetyDistance,
                                 bool enableComponentsChecking, bool supportDynamicCollision,
                                 bool dynamicCollisionEnabled)
    : m_log(file)
{
    session::Header::Write(m_log, tolerance, additionalDepthThresholds, safetyDistance, enableComponentsChecking,
                           supportDynamicCollision, dynamicCollisionEnabled);
    m_log.EndRecord();
    m_log.Flush();
}

SessionRecorder::~SessionRecorder()
{
    // An exception that left the destructor would end the program through std::terminate.
    try
    {
        Write<session::RecordLayout<session::endMarker>>();
        m_log.Flush();
    }
    catch (...)
    {
        // Nobody is left to tell. The player will: the log has no end marker.
    }
}
