/*
 * Translates the control bits and results of input requests into the forms that applications
 * expect. Control words and statuses are held on two stacks for the whole process: an object
 * pushes its value when it is made and pops when it ends, so the static readers see the innermost
 * one. Such objects must therefore end in the reverse order of their making.
 */
#include "requests/upacket.h"

#include <vector>

#include "application/script_host.h"
#include "requests/DocumentInput.h"
#include "requests/keyword_text.h"
#include "requests/request_bits.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"

namespace
{

std::vector<int> controlWords;
std::vector<int> statuses;

} // namespace

CZrUserInputPromptData::CZrUserInputPromptData(const wchar_t* keywords, int bits)
{
    controlBits = static_cast<unsigned>(bits);
    keywordList = keywords;
}

unsigned ud_xset(upacket* packet, int bits)
{
    // Until the control bit is set the extended bits don't count and may hold anything, so they
    // are cleared first. Later calls add to them.
    if (!(packet->controlBits & InputControl::HasExtended))
        packet->extendedBits = 0;
    packet->extendedBits |= static_cast<unsigned>(bits);
    return packet->controlBits |= InputControl::HasExtended;
}

bool isFactor(const upacket& packet)
{
    return (packet.controlBits & InputControl::HasExtended) &&
           (packet.extendedBits & InputExtended::IsFactor);
}

int getRSGBitsFromUDBits(int bits)
{
    constexpr int nullNotAllowed = 0x1;
    static constexpr struct {
        unsigned request;
        int application;
    } pairs[] = {{InputControl::NotZero, 0x2},         {InputControl::NotNegative, 0x4},
                 {InputControl::NoLimitsCheck, 0x8},   {InputControl::FromLastPoint, 0x20},
                 {InputControl::TwoDimensional, 0x40}, {InputControl::ArbitraryText, 0x80}};

    // The sense is reversed here: the request says that null is allowed, the application's bit
    // that it isn't. So 0 gives 1, and 0x1804 gives 0x2 and 0x4, together 6.
    int result = bits & static_cast<int>(InputControl::AllowNull) ? 0 : nullNotAllowed;
    for (const auto& pair : pairs)
        if (static_cast<unsigned>(bits) & pair.request)
            result |= pair.application;
    return result;
}

Zorv::PromptStatus getPromptStatusFromUDStatus(int status, const wchar_t* keywordList)
{
    switch (status) {
    case UDStatus::Cancelled: return Zorv::eCancel;
    case UDStatus::Null: return Zorv::eNone;
    case UDStatus::Value: return Zorv::eNormal;
    case UDStatus::DeviceEvent: return Zorv::eModeless;
    }
    // What goes on from here is a keyword's number or free text; other negative values, such as
    // -5, are errors.
    if (status < 1 && status != UDStatus::Text)
        return Zorv::eError;
    // Status 2 stores the second keyword of the list, free text what was typed. Without a manager
    // nothing is stored, but the answer is still eKeyword.
    if (ZrEdImpInputPointManager* manager = currentInputPointManager())
        manager->setKeywordBuffer(status < 1 ? ZrString(tbfr) : nthGlobalKeyword(keywordList, status));
    return Zorv::eKeyword;
}

RSGBitsFromUDBits::RSGBitsFromUDBits(int bits)
{
    controlWords.push_back(bits);
}

RSGBitsFromUDBits::~RSGBitsFromUDBits()
{
    controlWords.pop_back();
}

int RSGBitsFromUDBits::UDBits()
{
    return controlWords.empty() ? 0 : controlWords.back();
}

PromptStatusFromUDStatus::PromptStatusFromUDStatus(int status)
{
    statuses.push_back(status);
}

PromptStatusFromUDStatus::~PromptStatusFromUDStatus()
{
    statuses.pop_back();
}

int PromptStatusFromUDStatus::UDStatus()
{
    // With no object alive this is -1, the same value as UDStatus::Null.
    return statuses.empty() ? -1 : statuses.back();
}

ZrEdInputValidator::~ZrEdInputValidator()
{
    DocumentInput* input = documentInput();
    // Only its own entry is removed, so that the input keeps no pointer to a destroyed validator
    // and one set later stays.
    if (input && input->validator == this)
        input->validator = nullptr;
}
