/*
 * Moves an attribute back after its words have changed, so that it grows to the side that its
 * block would show. The constructor keeps the words, middle, anchor and baseline from before the
 * change, and settle() compares the changed text with them. If the text is still held at the same
 * place, wayBack() builds the attribute anew from the block's definition and compares directions
 * with it. So the object has to be made before the change and settle() called after it.
 */
#include "database/text/words_in_symbol.h"

#include <cmath>
#include <utility>

#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbSpace.h"
#include "geometry/matrices.h"

using Status = Zorv::ErrorStatus;

bool zr::hasMirroredLetters(const ZrDbText& text)
{
    // Both flags together are half a turn, which mirrors nothing.
    return text.isBackward() != text.isUpsideDown();
}

ZrGeVector3d zr::baselineOf(const ZrDbText& text)
{
    const ZrGeVector3d line = ZrGeMatrix3d::planeToWorld(text.normal()) *
                              ZrGeVector3d(std::cos(text.rotation()), std::sin(text.rotation()), 0);
    return text.isBackward() ? -line : line;
}

ZrGePoint3d zr::heldAt(const ZrDbText& text)
{
    return text.isJustified() ? text.alignmentPoint() : text.position();
}

namespace
{

ZrGeVector3d upwardsOf(const ZrDbText& text)
{
    // With the normal along z and rotation 0, a backward text has the baseline -x, the product
    // gives -y, and the change of sign makes it +y again: such letters still stand upright.
    const ZrGeVector3d up = text.normal().crossProduct(zr::baselineOf(text));
    return zr::hasMirroredLetters(text) ? -up : up;
}

// As the block itself shows it in the reference. Null: it has no such text.
std::unique_ptr<ZrDbAttribute> shownByBlock(const ZrDbAttribute& text, const ZrDbBlockReference& reference)
{
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(reference.blockTableRecord()); walk.currentStub(); walk.nextStub()) {
        if (ZrDbObjectId(walk.currentStub()).objectClass() != ZrDbAttributeDefinition::desc())
            continue;
        const auto* const pattern = ZrDbAttributeDefinition::cast(walk.impEntity());
        // The first definition with this tag decides, even when it cannot be applied.
        if (pattern->tag() != text.tag())
            continue;
        auto shown = std::make_unique<ZrDbAttribute>();
        const Status status = shown->setAttributeFromBlock(pattern, reference.blockTransform());
        return status == Zorv::eOk ? std::move(shown) : nullptr;
    }
    return nullptr;
}

} // namespace

zr::WordsInSymbol::WordsInSymbol(const ZrDbAttribute& text)
    : m_words(text.textString()), m_middle(text.middle()), m_anchor(heldAt(text)), m_line(baselineOf(text))
{
}

// By a program that gives it new words and a new place at once.
bool zr::WordsInSymbol::isHeldElsewhere(const ZrDbAttribute& text) const
{
    return !heldAt(text).isEqualTo(m_anchor) || !baselineOf(text).isEqualTo(m_line);
}

// Round its middle; whoever turns a text by hand does so round its own place.
bool zr::WordsInSymbol::wasTurnedToReader(const ZrDbAttribute& shownByBlock) const
{
    constexpr double near = 1e-3; // of its height
    const std::unique_ptr<ZrDbAttribute> before(ZrDbAttribute::cast(shownByBlock.clone()));
    // With the old words, the block's text has its middle where the old one had it, if it was
    // turned round that middle. At a height of 2.5 they may be 0.0025 apart.
    return before->setTextString(m_words) == Zorv::eOk &&
           before->middle().distanceTo(m_middle) <= near * before->height();
}

ZrGeVector3d zr::WordsInSymbol::wayBack(const ZrDbAttribute& text) const
{
    constexpr double across = 1e-6;
    const ZrGeVector3d growth = text.middle() - m_middle;
    // What is erased or comes back tells that it is missing while its reference is.
    const ZrDbObjectPointer<ZrDbBlockReference> reference(text.ownerId(), ZrDb::kForRead, true);
    if (!reference || growth.length() == 0 || hasMirroredLetters(text))
        return {};
    const std::unique_ptr<ZrDbAttribute> shown = shownByBlock(text, *reference);
    if (!shown)
        return {};
    ZrGeVector3d back;
    // Each direction that runs against the block's has its growth reversed. If the middle went 3
    // along such a baseline, back is -6 along it, and the middle ends 3 to the other side of where
    // it was.
    for (const auto& [own, ofBlock] :
         {std::pair(baselineOf(text), baselineOf(*shown)), std::pair(upwardsOf(text), upwardsOf(*shown))})
        if (own.dotProduct(ofBlock) < -across)
            back -= own * (2 * growth.dotProduct(own));
    const bool isMirrored = baselineOf(*shown).crossProduct(upwardsOf(*shown)).dotProduct(text.normal()) < 0;
    const bool isTurned = back.length() > 0 && (isMirrored || wasTurnedToReader(*shown));
    return isTurned ? back : ZrGeVector3d();
}

Status zr::WordsInSymbol::settle(ZrDbAttribute& text) const
{
    if (m_words == text.textString() || isHeldElsewhere(text))
        return Zorv::eOk;
    const ZrGeVector3d back = wayBack(text);
    return back.length() > 0 ? text.transformBy(ZrGeMatrix3d::translation(back)) : Zorv::eOk;
}
