/*
 * Notes which dimensions have lost ties and tells the user about it in one go, along with other
 * losses that are kept as plain counters. add() sorts each dimension into those with some ends
 * left and those with none, values() reads their texts for the message, and tell() picks the
 * wording. The texts are read at the moment of telling, not when the loss is noted.
 */
#include "text/annotation_losses.h"

#include <algorithm>
#include <ranges>

#include "application/alerts.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/text/paragraph_codes.h"
#include "database/ZrDbDimension.h"
#include "text/message_names.h"
#include "variables/system_variables.h"

// As it is read in the drawing. Empty: it shows none.
static ZrString valueOf(ZrDbObjectId ties)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> open(ties);
    const ZrDbObjectPointer<ZrDbDimension> dimension(open ? open->dimObjId() : ZrDbObjectId());
    return dimension
               ? zr::plainText(zr::readParagraphs(dimension->shownText(), {}, dimension->database())).trim()
               : ZrString();
}

void AnnotationLosses::add(const ZrDbDimAssoc& ties, const std::set<ZrDbObjectId>& changed, int lost)
{
    int left = 0;
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i) {
        const ZrDbObjectId geometry = ties.pointRef(i).geometry;
        // Ends whose object was erased by this very change join those the caller has counted. With
        // lost = 0 and one of two measured objects erased, lost becomes 1 and left 1: a partial
        // loss.
        lost += !geometry.isNull() && geometry.isErased() && changed.contains(geometry);
        left += !geometry.isErased();
    }
    if (!lost || ties.dimObjId().isErased())
        return;
    // Overwrites an earlier entry, so a dimension that loses its other end later moves from partly
    // to wholly lost and is counted once.
    isPartly[ties.objectId()] = left > 0;
    incomplete.insert(ties.objectId());
}

// Two values 25 and 40 give " (25, 40)", with the blank in front so that it can follow a word.
// Without any value the result is empty, brackets included.
ZrString AnnotationLosses::values(bool ofPartly) const
{
    constexpr int readable = 10;
    ZrString all;
    int count = 0;
    for (const auto& [ties, isPart] : isPartly) {
        const ZrString value = isPart == ofPartly ? valueOf(ties) : ZrString();
        if (value.empty())
            continue;
        // Dimensions that show nothing aren't counted; the eleventh value is replaced by dots.
        if (++count > readable)
            return all + L", …)";
        all += (all.empty() ? L" (" : L", ") + value;
    }
    return all.empty() ? all : all + L")";
}

void AnnotationLosses::tell() const
{
    // True in isPartly means that some ends are left, so the remainder has lost all of them.
    const int partly = static_cast<int>(std::ranges::count(std::views::values(isPartly), true)),
              whole = static_cast<int>(isPartly.size()) - partly;
    if (getSysVarInt(L"EXPERT") ||
        whole + partly + texts + tables + ofPieces + ofOpen + freeEnds + narrower + aslant + unseen == 0)
        return;
    if (muttering()) // what the command has told may leave its line open
        aprint(L"\n");
    if (whole)
        whole == 1 ? sayLoss(Message::TiesLost, values(false))
                   : sayLoss(Message::TiesOfManyLost, whole, values(false));
    if (partly)
        partly == 1 ? sayLoss(Message::TieLost, values(true))
                    : sayLoss(Message::TieOfManyLost, partly, values(true));
    if (freeEnds)
        freeEnds == 1 ? sayLoss(Message::EndIsFree) : sayLoss(Message::EndsAreFree, freeEnds);
    // Counters at zero are passed over, so each kind of loss gets a line only if it occurred.
    for (const auto& [count, message] : {std::pair{narrower, Message::EndAtCutCorner},
                                         {aslant, Message::SeenAslant},
                                         {unseen, Message::ViewIsGone},
                                         {texts, Message::TextsTellNothing},
                                         {tables, Message::TablesTellNothing},
                                         {ofPieces, Message::TextsTellOfPieces},
                                         {ofOpen, Message::TextsTellOfOpen}}) {
        if (count)
            sayLoss(message, count);
    }
}
