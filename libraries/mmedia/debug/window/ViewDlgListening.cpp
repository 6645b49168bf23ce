#include "mmedia/debug/window/kxViewDlg.h"

#include "misc/errors/kxException.h"
#include "platform/Messages.h"

namespace debugTools
{

namespace
{

using std::chrono::milliseconds;
using Record = kxDebugExtWindowRecord;

constexpr int timerId = 200;
constexpr milliseconds firstPeriod(200);
constexpr milliseconds idlePeriod(150);
constexpr milliseconds periodAfterRecord(60);
constexpr milliseconds periodInSeries(1);

bool IsChunk(const Record& record)
{
    return record.phase == Record::FirstChunk || record.phase == Record::FurtherChunk;
}

} // namespace

void kxViewDlg::StartListening()
{
    m_channel.Create();
    PollAfter(firstPeriod);
}

void kxViewDlg::PollAfter(milliseconds period)
{
    m_pollPeriod = period;
    m_window.SetTimer(timerId, period);
}

bool kxViewDlg::IsRecordWaiting()
try
{
    return kxDebugExtWindowChannel::ReadFlag() == kxDebugExtWindowChannel::waiting;
}
catch (const misc::kxException&)
{
    // A window of another process has listened, too, and closed the channel behind it.
    m_channel.Create();
    return false;
}

void kxViewDlg::OnTimer()
{
    // Slowing down step by step keeps a series fast, and costs nothing when its sender has died.
    if (!IsRecordWaiting())
        return PollAfter(m_pollPeriod < periodAfterRecord ? 2 * m_pollPeriod : idlePeriod);

    const auto record = std::make_unique<Record>();
    Receive(*record);
    kxDebugExtWindowChannel::WriteFlag(kxDebugExtWindowChannel::free);
    if (IsChunk(*record))
    {
        TakeRecord(*record);
        return PollAfter(periodInSeries);
    }
    EmptyArena();
    TakeRecord(*record);
    RefreshScene();
    PollAfter(periodAfterRecord);
}

void kxViewDlg::TakeRecord(const Record& record)
try
{
    m_receiver.Take(record);
}
catch (const misc::kxException& error)
{
    // What another process gets wrong mustn't end the host's call.
    platform::WriteDebugOutput(L"The debug viewer has refused a record: " + error.GetFullMessage() + L"\n");
}

} // namespace debugTools
