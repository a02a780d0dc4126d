#include "properties/taken_styles.h"

#include <map>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbTable.h"
#include "input/CZrGetUserInput.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "properties/text_styles.h"
#include "selection/ZrEidSelHandler.h"

namespace
{
ZrDbObjectId leaderStyleNamed(const ZrString& name)
{
    const ZrDbObjectPointer<ZrDbDictionary> styles(curDwg->mLeaderStyleDictionaryId());
    ZrDbObjectId style;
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
    if (auto* const dimension = ZrDbDimension::cast(&entity))
        return dimension->setVariable(L"DIMTXSTY", style) == Zorv::eOk;
    if (auto* const leader = ZrDbMLeader::cast(&entity))
        return leader->setTextStyleId(style) == Zorv::eOk;
    return takeTextStyle(entity, style);
}

bool takeLeaderStyle(ZrDbEntity& entity, ZrDbObjectId style)
{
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

// In the order of their keywords.
constexpr struct {
    unsigned ask, isMissing;
    ZrDbObjectId (*find)(const ZrString& name);
    bool (*take)(ZrDbEntity& entity, ZrDbObjectId style); // false: its kind has no such style
} kinds[] = {
    {Message::AskTextStyle, Message::TextStyleIsMissing, recordNamed<SymUtil::kTextStyle>, takeLettersOf},
    {Message::AskDimensionStyle, Message::DimensionStyleIsMissing, recordNamed<SymUtil::kDimStyle>,
     takeDimensionStyle},
    {Message::AskTableStyle, Message::TableStyleIsMissing, tableStyleOfDrawing, takeTableStyle},
    {Message::AskLeaderStyle, Message::LeaderStyleIsMissing, leaderStyleNamed, takeLeaderStyle}};

using Choices = std::map<int, ZrDbObjectId>; // by kind

// False: the user has cancelled.
bool askStyles(Choices& chosen)
{
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::KindsOfStyles));
        input.prompt(rcCoreMsg(Message::AskKindOfStyle));
        const int answer = input.GetKeyword();
        if (answer < 1)
            return answer == UDStatus::Null;
        const auto& kind = kinds[answer - 1];
        ZrString name;
        if (!askText(kind.ask, name))
            return false;
        if (name.trim().empty())
            continue;
        if (const ZrDbObjectId style = kind.find(name); style.isNull())
            aprintf(rcCoreMsg(kind.isMissing), name);
        else
            chosen[answer - 1] = style;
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
        for (const auto& [kind, style] : chosen)
            hasChanged |= entity && kinds[kind].take(*entity, style);
        changed += hasChanged;
    }
    aprintf(rcCoreMsg(Message::StylesTaken), changed);
}
