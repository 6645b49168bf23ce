/*
 * Hands a picture to other programs through the X selection CLIPBOARD. CopyToClipboard stores an
 * Offer in the window and claims the selection; from then on the event loop drives the exchange by
 * passing X events to the Offer. A request is answered by writing a property on the receiver's
 * window and then notifying it. A picture too large for one property is kept in encoded form and
 * goes out piece by piece, paced by the receiver's deletions.
 */
#include "platform/view/Clipboard.h"

#include "platform/view/Connection.h"

#include <algorithm>

namespace platform
{

namespace
{

/// The owner's side of the selection protocol. What one request can't carry goes in pieces, the
/// next one whenever the receiver has deleted the last (INCR).
class Offer
{
public:
    Offer(const NativeWindow& owner, Picture picture)
        : m_connection(owner.connection), m_owner(owner.id), m_picture(std::move(picture))
    {
    }

    void operator()(const XEvent& event)
    {
        if (event.type == SelectionRequest && event.xselectionrequest.owner == m_owner)
            Answer(event.xselectionrequest);
        else if (event.type == PropertyNotify && event.xproperty.state == PropertyDelete)
            SendNextPiece({event.xproperty.window, event.xproperty.atom});
        else if (event.type == SelectionClear && event.xselectionclear.window == m_owner)
            m_picture = {};
    }

private:
    static constexpr std::size_t pieceSize = 240 * 1024;

    using Destination = std::pair<XWindow, Atom>;
    struct Transfer
    {
        Atom type;
        std::vector<std::uint8_t> bytes;
        std::size_t sent = 0;
    };

    void Write(const Destination& destination, Atom type, int format, const void* data, std::size_t count)
    {
        XChangeProperty(m_connection.display, destination.first, destination.second, type, format, PropModeReplace,
                        static_cast<const unsigned char*>(data), static_cast<int>(count));
    }

    void Answer(const XSelectionRequestEvent& request)
    {
        // Older receivers may name no property; by convention the target's atom serves as one
        // then.
        const Atom property = request.property ? request.property : request.target;
        // Convert runs while this is filled in, so the data is in place before the event goes out.
        // Property 0 tells the receiver that it was refused.
        XEvent answer{};
        answer.xselection = {SelectionNotify,
                             0,
                             True,
                             request.display,
                             request.requestor,
                             request.selection,
                             request.target,
                             Convert({request.requestor, property}, request.target) ? property : 0,
                             request.time};
        XSendEvent(m_connection.display, request.requestor, False, 0, &answer);
    }

    bool Convert(const Destination& destination, Atom target)
    {
        const Atom targets[] = {m_connection.GetAtom("TARGETS"), m_connection.GetAtom("image/bmp"),
                                m_connection.GetAtom("image/png")};
        if (target == targets[0])
        {
            Write(destination, XA_ATOM, 32, targets, std::size(targets));
            return true;
        }
        if (target != targets[1] && target != targets[2])
            return false;
        auto bytes = EncodePicture(m_picture, target == targets[1] ? L"image/bmp" : L"image/png");
        if (!bytes)
            return false;
        if (bytes->size() <= pieceSize)
        {
            Write(destination, target, 8, bytes->data(), bytes->size());
            return true;
        }
        // Xlib takes data of format 32 as an array of long, even where long has 64 bits.
        const long size = static_cast<long>(bytes->size());
        // Comes before the write: the receiver starts the transfer by deleting the INCR property,
        // and an earlier deletion would go unreported.
        XSelectInput(m_connection.display, destination.first, PropertyChangeMask);
        Write(destination, m_connection.GetAtom("INCR"), 32, &size, 1);
        // The entry owns its bytes, so the transfer goes on even after SelectionClear has emptied
        // the picture.
        m_transfers[destination] = {target, std::move(*bytes)};
        return true;
    }

    // For 600 KiB the pieces are 240, 240 and 120 KiB, then an empty one that tells the receiver
    // it has everything. The entry is dropped with that one. Deletions that concern no transfer
    // find no entry.
    void SendNextPiece(const Destination& destination)
    {
        const auto found = m_transfers.find(destination);
        if (found == m_transfers.end())
            return;
        Transfer& transfer = found->second;
        const std::size_t count = std::min(pieceSize, transfer.bytes.size() - transfer.sent);
        Write(destination, transfer.type, 8, transfer.bytes.data() + transfer.sent, count);
        transfer.sent += count;
        if (count == 0)
            m_transfers.erase(found);
    }

    const Connection& m_connection;
    XWindow m_owner;
    Picture m_picture;
    std::map<Destination, Transfer> m_transfers;
};

} // namespace

bool CopyToClipboard(Window& owner, Picture picture)
{
    NativeWindow& window = owner.GetNative();
    if (!window.IsAlive())
        return false;
    // Replaces a former offer together with its unfinished transfers.
    window.serveClipboard = Offer(window, std::move(picture));
    const Atom clipboard = window.connection.GetAtom("CLIPBOARD");
    XSetSelectionOwner(window.connection.display, clipboard, window.id, CurrentTime);
    // XSetSelectionOwner reports no outcome, so the server is asked who the owner is now.
    return XGetSelectionOwner(window.connection.display, clipboard) == window.id;
}

} // namespace platform
