// Names that go on as the typed text begins. Several sources offer them; modules may add their own.
#pragma once

#include <vector>

#include "runtime/ZrString.h"

namespace CommandCompletion
{

enum class Match { WildCards = 1, Inside = 2, Beginning = 3 };

struct Item {
    ZrString text;    // as it would be typed, with the prefixes that the user gave
    ZrString command; // the local name of the command that it runs; empty for files
    Match match = Match::Beginning;
};

// What a source can offer, and what is asked for.
namespace Kind
{
inline constexpr unsigned Commands = 1;
inline constexpr unsigned Files = 4;
} // namespace Kind

struct Request {
    ZrString prefixes; // "_", "'" and "." as typed
    ZrString name;     // of commands in upper case
    unsigned kinds = Kind::Commands;
    bool global = false;      // global names instead of local ones
    bool transparent = false; // only commands that run inside others
    bool undefined = false;   // also commands that were undefined
    bool variables = false;   // also system variables

    bool matches(const ZrString& candidate, Match& match) const;
};

class ZrEdCmdCompletionReactor
{
public:
    explicit ZrEdCmdCompletionReactor(unsigned kinds) : m_kinds(kinds) {}
    virtual ~ZrEdCmdCompletionReactor() = default;

    unsigned cmdCompletionType() const { return m_kinds; }
    virtual std::vector<Item> candidates(const Request& request) const = 0;

private:
    const unsigned m_kinds;
};

// Earlier sources hide the same text of later ones. Sources stay their owners'.
class ZrEdCmdCompletionReactorChain
{
public:
    ZrEdCmdCompletionReactorChain();                         // with the program's own sources
    void addReactor(const ZrEdCmdCompletionReactor* source); // once
    void removeReactor(const ZrEdCmdCompletionReactor* source);
    std::vector<Item> complete(const Request& request) const; // by their text

private:
    std::vector<const ZrEdCmdCompletionReactor*> m_sources;
};

// "*" and "?" stand for other characters.
std::vector<Item> complete(const wchar_t* typed, unsigned kinds = Kind::Commands);

} // namespace CommandCompletion

CommandCompletion::ZrEdCmdCompletionReactorChain& zredCmdCompletionReactorChain();
