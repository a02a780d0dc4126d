// What the program learns from the commands that a user types: which ones he uses most, and what he means by
// names that he mistypes.
#pragma once

#include <vector>

#include "runtime/status.h"
#include "runtime/ZrString.h"

// Commands whose names resemble the text, the most alike first.
class ZrApAutoCorrectList
{
public:
    struct Item {
        ZrString value; // as it would be typed, with the prefixes that the user gave
        int score;      // of 100
    };

    int initialize(const ZrString& typed); // how many
    const std::vector<Item>& items() const { return m_items; }
    bool hasClearWinner() const; // the first one may be taken without asking

private:
    ZrString m_typed;
    std::vector<Item> m_items;
};

// After the message that nobody knows a name: tells what it resembles. When the user then types one of these,
// he has corrected himself.
void proposeCommands(const ZrString& typed);
std::vector<ZrString> proposedCommands(); // then, until a command starts
bool isFirstProposalSure();               // nothing else can have been meant

// The user meant that command. After MISTYPETIMES such times it has the typed text as an alias, unless
// REMEMBERMISTYPE is 0.
Zorv::ErrorStatus zrediUpdateCorrectNumber(const ZrString& typed, const ZrString& globalName,
                                           const ZrString& localName);

int commandWeight(const ZrString& name); // how often it was typed since the program was started
