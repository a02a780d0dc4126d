/*
 * Gives selected objects new text, dimension, table or leader styles in one go. The user names a
 * style for each wanted kind until Enter ends the questions; the choices are gathered by kind, and
 * then each is offered to each object. A table of rows joins keyword, question, search and
 * assignment for a kind. The assignment answers false for objects that can't take such a style, so
 * mixed selections need no sorting.
 */
#include "properties/taken_styles.h"

#include <map>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbTable.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "properties/text_styles.h"
#include "questions/questions.h"
#include "selection/ZrEidSelHandler.h"

namespace
{
ZrDbObjectId leaderStyleNamed(const ZrString& name)
{
    const ZrDbObjectPointer<ZrDbDictionary> styles(curDwg->mLeaderStyleDictionaryId());
    ZrDbObjectId style;
    // Without the dictionary or the name the id stays null, which askStyles() reports as a missing
    // style.
    if (styles)
        styles->getAt(name, style);
    return style;
}

template <SymUtil::symEnumType kind> ZrDbObjectId recordNamed(const ZrString& name)
{
    ZrDbObjectId record;
    SymUtil::getSymbolId(kind, name, record, curDwg);
    return record;
}

bool takeLettersOf(ZrDbEntity& entity, ZrDbObjectId style)
{
    // Sets the text style as the dimension's own value; its dimension style stays as it is.
    if (auto* const dimension = ZrDbDimension::cast(&entity))
        return dimension->setVariable(L"DIMTXSTY", style) == Zorv::eOk;
    if (auto* const leader = ZrDbMLeader::cast(&entity))
        return leader->setTextStyleId(style) == Zorv::eOk;
    return takeTextStyle(entity, style);
}

bool takeLeaderStyle(ZrDbEntity& entity, ZrDbObjectId style)
{
    // The style comes first and the reset after it, as the reset takes its values from the style
    // now set; it counts only if both succeed.
    auto* const leader = ZrDbMLeader::cast(&entity);
    return leader && leader->setMLeaderStyle(style) == Zorv::eOk &&
           ZrDbAnnotativeObjectPE::of(leader)->resetToStyle(leader) == Zorv::eOk;
}

bool takeDimensionStyle(ZrDbEntity& entity, ZrDbObjectId style)
{
    return zrdbTakeDimensionStyle(entity, style) &&
           ZrDbAnnotativeObjectPE::of(&entity)->resetToStyle(&entity) == Zorv::eOk;
}

ZrDbObjectId tableStyleOfDrawing(const ZrString& name)
{
    return tableStyleNamed(*curDwg, name);
}

bool takeTableStyle(ZrDbEntity& entity, ZrDbObjectId style)
{
    auto* const table = ZrDbTable::cast(&entity);
    return table && table->setTableStyle(style) == Zorv::eOk;
}

constexpr struct {
    const wchar_t* option;
    unsigned ask;
    FailureText isMissing;
    ZrDbObjectId (*find)(const ZrString& name);
    bool (*take)(ZrDbEntity& entity, ZrDbObjectId style); // false: its kind has no such style
} kinds[] = {
    {L"Text", Message::AskTextStyle, Message::TextStyleIsMissing, recordNamed<SymUtil::kTextStyle>,
     takeLettersOf},
    {L"Dimension", Message::AskDimensionStyle, Message::DimensionStyleIsMissing,
     recordNamed<SymUtil::kDimStyle>, takeDimensionStyle},
    {L"TAble", Message::AskTableStyle, Message::TableStyleIsMissing, tableStyleOfDrawing, takeTableStyle},
    {L"Multileader", Message::AskLeaderStyle, Message::LeaderStyleIsMissing, leaderStyleNamed,
     takeLeaderStyle}};

using Choices = std::map<int, ZrDbObjectId>; // by kind

// False: the user has cancelled.
bool askStyles(Choices& chosen)
{
    // Enter ends the loop with true, a cancelled question with false. An empty name leads back to
    // the choice of kind.
    for (;;) {
        const Answer answer = askWord(Message::AskKindOfStyle);
        const auto* const kind = answer.rowIn(kinds);
        if (!kind)
            return answer.isNothing();
        ZrString name;
        if (askText(kind->ask, name, {.kind = TextKind::Name}).isCancelled())
            return false;
        if (name.trim().empty())
            continue;
        // The row's place is the key, 2 for tables; a second choice of the same kind replaces the
        // first.
        if (const ZrDbObjectId style = kind->find(name); style.isNull())
            say(kind->isMissing, name);
        else
            chosen[static_cast<int>(kind - kinds)] = style;
    }
}
} // namespace

void changeStylesCommand()
{
    EditedObjects objects;
    Choices chosen;
    if (!objects.select() || !askStyles(chosen) || chosen.empty())
        return;
    int changed = 0;
    for (const ent_id& each : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(each.entity, ZrDb::kForWrite);
        bool hasChanged = false;
        // The |= tries every choice even after one has succeeded. A dimension that takes both a
        // text and a dimension style still counts as one object.
        for (const auto& [kind, style] : chosen)
            hasChanged |= entity && kinds[kind].take(*entity, style);
        changed += hasChanged;
    }
    sayDone(Message::StylesTaken, changed);
}
