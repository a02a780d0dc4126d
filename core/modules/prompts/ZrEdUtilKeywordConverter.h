// Words of a list such as "Ja,J Nein _ Yes,Y No", from one side to the other.
#pragma once

#include "runtime/ZrString.h"

class ZrEdUtilKeywordConverter
{
public:
    explicit ZrEdUtilKeywordConverter(const ZrString& keywords) : m_keywords(keywords) {}
    virtual ~ZrEdUtilKeywordConverter() = default;

    ZrString localKeywordFromGlobal(const ZrString& globalName) const; // empty: the list doesn't have it
    bool keywordMatchCommaDelimited(const ZrString& keyword, ZrString alternatives) const;

private:
    ZrString m_keywords;
};
