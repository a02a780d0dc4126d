// Commands by the words that people use for what they want, whether they search or type them as a name.
#pragma once

#include "registry/what_commands_do.h"
#include "registry/word_search.h"

class CommandSearch
{
public:
    CommandSearch();

    struct Found {
        std::vector<DescribedCommand> commands; // those that fit best come first
        ZrString way; // to do what no command does at once, if that is meant rather than one of them
    };
    Found find(const ZrString& words) const;

private:
    std::vector<DescribedCommand> m_commands, m_ways;
    std::vector<FindableText> m_texts; // of the commands, then of the ways
};
