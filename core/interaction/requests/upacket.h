// One request for input: what it accepts, and how the answer was given.
#pragma once

#include <memory>

#include "base/forward.h"
#include "requests/prompt_status.h"
#include "requests/read_status.h"
#include "runtime/ZrString.h"

enum class AskedFor;
using PacqExpression = std::shared_ptr<const PacqNode>;

// What the user reads after an answer that doesn't fit: a text of the caller, or one of the numbered ones.
struct InvalidInputMessage {
    const wchar_t* text = nullptr; // with InputControl::CustomError; the caller's
    short number = 0;              // with InputControl::ShowError

    InvalidInputMessage& operator=(const wchar_t* newText)
    {
        text = newText;
        return *this;
    }
    InvalidInputMessage& operator=(int newNumber)
    {
        number = static_cast<short>(newNumber);
        return *this;
    }
};

struct upacket {
    unsigned controlBits = 0;  // InputControl
    unsigned extendedBits = 0; // InputExtended, valid with InputControl::HasExtended
    unsigned resultBits = 0;   // InputResult
    short dragKind = 0;        // 2: a rubber-band line
    InvalidInputMessage errorMessage;
    PacqExpression pointExpr; // how the point came about
    ZrString keywordList;     // "Close Undo _ Close Undo"
};

class CZrUserInputPromptData : public upacket
{
public:
    CZrUserInputPromptData() = default;
    CZrUserInputPromptData(const wchar_t* keywords, int bits);
};

unsigned ud_xset(upacket* packet, int bits); // the new control word
bool isFactor(const upacket& packet);        // what is asked for; fractions count in all units

// The same bits and answers as applications know them.
int getRSGBitsFromUDBits(int bits);
Zorv::PromptStatus getPromptStatusFromUDStatus(int status, const wchar_t* keywordList);

// Reactors have no packet: for as long as these live, they can ask for the request's bits and answer.
class RSGBitsFromUDBits
{
public:
    explicit RSGBitsFromUDBits(int bits);
    ~RSGBitsFromUDBits();
    RSGBitsFromUDBits(const RSGBitsFromUDBits&) = delete;
    RSGBitsFromUDBits& operator=(const RSGBitsFromUDBits&) = delete;

    static int UDBits(); // 0 outside
};

class PromptStatusFromUDStatus
{
public:
    explicit PromptStatusFromUDStatus(int status);
    ~PromptStatusFromUDStatus();
    PromptStatusFromUDStatus(const PromptStatusFromUDStatus&) = delete;
    PromptStatusFromUDStatus& operator=(const PromptStatusFromUDStatus&) = delete;

    static int UDStatus(); // -1 outside
};

// An application's test of the next answer. It removes itself from the current document when it ends.
class ZrEdInputValidator
{
public:
    virtual ~ZrEdInputValidator();
    // `message` tells the user why a value is refused.
    virtual bool isValidInput(const resbuf& value, ZrString& message) = 0;
};
