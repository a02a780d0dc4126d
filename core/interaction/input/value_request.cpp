/*
 * Frames one request for a value: the constructor adjusts the caller's packet and the destructor
 * puts its bits back. Between them status and rejects judge what was read. Reading can close the
 * document or change the active throat, so isGone is asked before the request goes on using them.
 */
#include "input/private/ValueRequest.h"

#include "application/messages.h"
#include "base/old_globals.h"
#include "database/coordinates.h"
#include "documents/ZrApDocImpDocument.h"
#include "input/message_names.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "runtime/resbuf.h"
#include "throat/CCmdThroat.h"

short endingFor(const upacket& packet, short ending, short endingWithOptions)
{
    return packet.controlBits & InputControl::MatchKeywords ? endingWithOptions : ending;
}

short endingWithPoints(const upacket& packet)
{
    // The number follows from two bits: from the last point it is 5, or 7 with keywords; otherwise
    // 6, or 8 with keywords.
    constexpr short secondPoint = 5, twoPoints = 6, secondPointOrOption = 7, twoPointsOrOption = 8;
    return packet.controlBits & InputControl::FromLastPoint
               ? endingFor(packet, secondPoint, secondPointOrOption)
               : endingFor(packet, twoPoints, twoPointsOrOption);
}

ValueRequest::ValueRequest(CZrGetUserInput& input, upacket& packet, InputRequestRecord& record, short ending)
    : m_input(input), m_packet(packet), m_record(record), m_throat(GetActiveCmdThroat()),
      m_controlBefore(packet.controlBits), m_extendedBefore(packet.extendedBits)
{
    m_watcher.setDocToWatch(m_throat->GetZrDocument(), true);
    cvltw(lastInputPoint().data(), m_base.data());
    // A caller who has set either error bit keeps his own message; only otherwise is the ending
    // put in and the expected text handed on by status.
    m_explains = !has(InputControl::CustomError | InputControl::ShowError);
    if (m_explains) {
        m_packet.controlBits |= InputControl::ShowError;
        m_packet.errorMessage = ending;
    }
    m_record.stringRead = true;
}

ValueRequest::~ValueRequest()
{
    // AlreadyRead holds for one request, so it isn't given back with the other bits.
    m_packet.controlBits = m_controlBefore & ~InputControl::AlreadyRead;
    m_packet.extendedBits = m_extendedBefore;
    if (!isGone() && (m_record.stringRead || ::cancel()))
        m_input.ClearBackslashWaitFlag();
}

bool ValueRequest::isGone() const
{
    // The watcher is asked first. A throat that is no longer the active one counts as gone too.
    return m_watcher.isDestroyed() || GetActiveCmdThroat() != m_throat;
}

int ValueRequest::status(const ZrString& expected)
{
    return isGone() ? UDStatus::Cancelled
                    : m_input.GetReturnStatus(&m_packet, m_explains ? expected.c_str() : nullptr);
}

bool ValueRequest::rejects(double value)
{
    // The wording depends on both bits: 0 is refused under NotZero, as "must be positive" if
    // NotNegative is set as well.
    const bool notNegative = has(InputControl::NotNegative), notZero = has(InputControl::NotZero);
    if ((notNegative && value < 0) || (notZero && value == 0)) {
        m_input.badinput(rcCoreMsg(notNegative && notZero ? Message::MustBePositive
                                   : notNegative          ? Message::MustNotBeNegative
                                                          : Message::MustNotBeZero.message),
                         true);
        return true;
    }
    // The document's validator sees only values that have passed the sign tests. If it gives no
    // reason, the value is refused without a message.
    ZrEdInputValidator* validator = documentInput()->validator;
    if (!validator)
        return false;
    resbuf offered{};
    offered.restype = RTREAL;
    offered.value.realValue = value;
    ZrString why;
    if (validator->isValidInput(offered, why))
        return false;
    if (!why.empty())
        m_input.badinput(why, true);
    return true;
}
