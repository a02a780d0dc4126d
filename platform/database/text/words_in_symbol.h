// Where the text of a symbol stands once it says something else.
#pragma once

#include "database/ZrDbAttribute.h"
#include "runtime/ZrString.h"

namespace zr
{

bool hasMirroredLetters(const ZrDbText& text); // one way, not both
ZrGeVector3d baselineOf(const ZrDbText& text); // the way its words run, 1 long
ZrGePoint3d heldAt(const ZrDbText& text);      // where it stays when they become longer

// Texts are turned to the reader when their reference is mirrored, once or both ways. Longer words then have
// to grow to the other side than those of other texts, to stand as if they had been there before.
class WordsInSymbol
{
public:
    explicit WordsInSymbol(const ZrDbAttribute& text); // before it is changed
    Zorv::ErrorStatus settle(ZrDbAttribute& text) const;

private:
    bool isHeldElsewhere(const ZrDbAttribute& text) const;
    bool wasTurnedToReader(const ZrDbAttribute& shownByBlock) const;
    ZrGeVector3d wayBack(const ZrDbAttribute& text) const;

    ZrString m_words;
    ZrGePoint3d m_middle, m_anchor;
    ZrGeVector3d m_line;
};

} // namespace zr
