// What requests for a value do alike: they tell reactors when they begin and end, say what would fit, and ask
// until an answer does.
#pragma once

#include "application/document_region.h"
#include "input/CZrGetUserInput.h"
#include "requests/InputRequestRecord.h"
#include "requests/request_bits.h"
#include "requests/ZrEdImpInputPointManager.h"

// The texts behind "Type a distance": what else would fit.
short endingWithPoints(const upacket& packet);
short endingFor(const upacket& packet, short ending, short endingWithOptions);

class ValueRequest
{
public:
    // `ending`: the number of the text that ends the message about an answer that doesn't fit.
    ValueRequest(CZrGetUserInput& input, upacket& packet, InputRequestRecord& record, short ending);
    ~ValueRequest(); // the packet is as before, and a macro that has waited goes on
    ValueRequest(const ValueRequest&) = delete;
    ValueRequest& operator=(const ValueRequest&) = delete;

    bool has(unsigned control) const { return (m_packet.controlBits & control) != 0; }
    bool isGone() const; // the document, or it isn't the current one any more
    const ZrGePoint3d* basePoint() const { return has(InputControl::FromLastPoint) ? &m_base : nullptr; }

    // What the answer is; Invalid: the user was told, and is to be asked again.
    int status(const ZrString& expected);
    // For typed values: the request's own rules and the application's.
    bool rejects(double value);

    template <class Argument>
    void begin(void (ZrEdInputContextReactor::*member)(Argument, const wchar_t*, int, const wchar_t*),
               std::type_identity_t<Argument> argument)
    {
        const auto bits = static_cast<int>(m_packet.controlBits);
        const RSGBitsFromUDBits scope(bits);
        const ZrEdImpInputPointManager& manager = *currentInputPointManager();
        currentInputPointManager()->sendNotification(member, argument, manager.promptString(),
                                                     getRSGBitsFromUDBits(bits), keywords());
    }
    template <class Argument>
    void begin(void (ZrEdInputContextReactorExtended::*member)(Argument, const wchar_t*, int, const wchar_t*),
               std::type_identity_t<Argument> argument)
    {
        const auto bits = static_cast<int>(m_packet.controlBits);
        const RSGBitsFromUDBits scope(bits);
        ZrEdImpInputPointManager& manager = *currentInputPointManager();
        manager.sendExtendedInputContextNotification(member, argument, manager.promptString(),
                                                     getRSGBitsFromUDBits(bits), keywords());
    }
    template <class Value>
    void tellEnd(void (ZrEdInputContextReactorExtended::*member)(Zorv::PromptStatus, Value, const wchar_t*),
                 int status, std::type_identity_t<Value> value)
    {
        if (isGone())
            return;
        const PromptStatusFromUDStatus scope(status);
        const Zorv::PromptStatus answer = getPromptStatusFromUDStatus(status, keywords());
        ZrEdImpInputPointManager& manager = *currentInputPointManager();
        manager.sendExtendedInputContextNotification(
            member, answer, value, answer == Zorv::eKeyword ? manager.keywordBuffer() : nullptr);
    }
    template <class Value>
    int end(void (ZrEdInputContextReactor::*member)(Zorv::PromptStatus, Value, const wchar_t* const&),
            int status, const std::remove_reference_t<Value>& value)
    {
        if (isGone())
            return UDStatus::Cancelled;
        const PromptStatusFromUDStatus scope(status);
        const Zorv::PromptStatus answer = getPromptStatusFromUDStatus(status, keywords());
        ZrEdImpInputPointManager& manager = *currentInputPointManager();
        manager.sendNotification(member, answer, value,
                                 answer == Zorv::eKeyword ? manager.keywordBuffer() : nullptr);
        return status;
    }

private:
    const wchar_t* keywords() const
    {
        return has(InputControl::MatchKeywords) ? m_packet.keywordList.c_str() : nullptr;
    }

    CZrGetUserInput& m_input;
    upacket& m_packet;
    InputRequestRecord& m_record;
    CCmdThroat* const m_throat;
    DestroyedDocWatcher m_watcher;
    ZrGePoint3d m_base; // world
    bool m_explains = false;
    const unsigned m_controlBefore;
    const unsigned m_extendedBefore;
};

// The message about an answer that is no length. 3/4 and 1'-6" are some for many, though not where the
// drawing shows decimals.
unsigned expectedInsteadOf(const ZrString& typed, unsigned usual);
