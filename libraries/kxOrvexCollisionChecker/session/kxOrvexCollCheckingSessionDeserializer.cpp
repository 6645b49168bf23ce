/*
 * Replays a session log on a newly built collision checker. The constructor loads the file,
 * PreparePlay reads the header and builds the checker from it, and Next then reads one record id
 * at a time until the end marker. All of them move the same read position in m_log, so PreparePlay
 * has to come before the first Next. LoggedPlay and VisualPlay run the same loop with a
 * SessionLogger attached.
 */
#include "kxOrvexCollisionChecker/session/kxOrvexCollCheckingSessionDeserializer.h"

#include "kxOrvexCollisionChecker/session/LogFiles.h"
#include "kxOrvexCollisionChecker/session/SessionLogFormat.h"
#include "kxOrvexCollisionChecker/session/SessionLogger.h"
#include "misc/files/kxFileSystem.h"

using misc::kxAutoPointer;
using misc::kxstring;
using Player = kxOrvexCollCheckingSessionDeserializer;

Player::kxOrvexCollCheckingSessionDeserializer(const kxstring& fileName,
                                               kxAutoPointer<kxOrvexCollisionCheckerNotificationHandler> handler)
    : m_handler(std::move(handler))
{
    if (!misc::kxFileSystem::FileExists(fileName))
        return;
    m_log = kxAutoPointer(new session::LogInput(session::ReadWholeFile(fileName)));
    m_fileName = misc::kxFileSystem::Canonical(fileName);
}

Player::kxOrvexCollCheckingSessionDeserializer(const Player&) = default;
Player& Player::operator=(const Player&) = default;
Player::~kxOrvexCollCheckingSessionDeserializer() = default;

void Player::SetMaxNumberOfThreads(int count)
{
    m_maxNumberOfThreads = count;
    // Before PreparePlay there is no checker, so the count is only kept, and PreparePlay hands it
    // over.
    if (count == 0 || !m_checker)
        return;
    if (m_callback)
        m_callback->SetMaxNumberOfParallelChecks(count);
    else
        m_checker->SetMaxNumberOfParallelChecks(count);
}

void Player::PreparePlay(const kxstring& defaultLogFile)
{
    if (!m_log)
        return;
    auto [tolerance, thresholds, safetyDistance, partByPart, canSweep, sweeps] = session::Header::Read(*m_log);
    // For a log older than the format with thresholds, the set from the header is replaced by one
    // derived from the tolerance.
    if (m_log->version < session::depthThresholdsSince)
        thresholds = kxOrvexCollisionChecker::DeriveDepthThresholds(tolerance);
    session::LogFile logFile = session::ChooseLogFile(defaultLogFile);
    if (logFile.MayLeadTo(m_fileName))
        logFile = {};
    m_checker = kxAutoPointer(
        new kxOrvexCollisionChecker(logFile, tolerance, thresholds, canSweep, sweeps, safetyDistance, partByPart));

    if (m_callback)
        m_callback->SetCollisionChecker(m_checker);
    if (m_handler)
        m_checker->RegisterNotificationHandler(m_handler);
    if (m_logger)
        m_checker->RegisterNotificationHandler(m_logger);
    if (m_maxNumberOfThreads != 0)
        m_checker->SetMaxNumberOfParallelChecks(m_maxNumberOfThreads);
}

bool Player::Next()
{
    const auto id = cadcam::ReadValue<std::uint32_t>(m_log->basic);
    if (id == session::endMarker)
        return false;
    ReplayRecord(id);
    return true;
}

void Player::Play(const kxstring& defaultLogFile)
{
    PreparePlay(defaultLogFile);
    // Without a file m_log is empty, and Next would dereference it.
    while (m_log && Next())
    {
    }
}

const Player::SessionReport Player::LoggedPlay()
{
    // The logger has to exist before Play, because PreparePlay registers it with the new checker.
    m_logger = kxAutoPointer(new SessionLogger);
    Play();
    return m_logger->CreateReport();
}

void Player::VisualPlay(kxAutoPointer<VisualizationParameters> parameters)
{
    m_logger = kxAutoPointer(new SessionLogger(std::move(parameters)));
    Play();
}
