// What has come from another drawing finds its place among what stands here.
#pragma once

#include <set>
#include <vector>

#include "database/clone/differences.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbObject.h"

namespace zr
{

// Fields go on to tell of what users take for the same objects: stalls that were pasted to their places of
// last year, before the sheet came that has their list. Answers how many found none, and are text now.
int settleFields(const ZrDbIdMapping& copies, const ZrDbDatabase& here);
// Dimensions on sheets go on measuring the model. Answers how many find it no more.
int settleDimensions(const ZrDbIdMapping& copies, const ZrDbDatabase& here);
// In a whole drawing.
int fieldsLeftBehind(const ZrDbDatabase& drawing);

// References to blocks of these names, which show something else here, get what belongs to them here.
void settleReferences(const ZrDbIdMapping& copies, const std::vector<ZrString>& differing);

// Dimensions, hatches and fields that came with such references follow what these show here.
void followOtherBlocks(const ZrDbIdMapping& copies, const std::vector<OtherBlock>& blocks);

// What users should know of copies is told once, when the last of these goes: sixty sheets would tell it
// sixty times.
class ToldTogether
{
public:
    enum class From {
        Anywhere,
        OneDrawing // that stays open: fields go on to tell of what comes before or behind them
    };
    explicit ToldTogether(From from = From::Anywhere);
    ~ToldTogether();
    ToldTogether(const ToldTogether&) = delete;
    ToldTogether& operator=(const ToldTogether&) = delete;

private:
    const From m_from;
};

// Symbols that look otherwise than where others come from.
void tellDiffering(const std::vector<ZrString>& names);

// The editor's part. Null: there is none.
struct ArrivalHooks {
    // They show this drawing's block in place of theirs, which has the same name.
    void (*showOtherBlock)(const std::vector<ZrDbObjectId>& references, ZrDbObjectId theirs) = nullptr;
    // At once: whoever pastes copies them again from a block that goes.
    void (*followOtherBlocks)(const std::vector<OtherBlock>& blocks,
                              const std::set<ZrDbObjectId>& followers) = nullptr;
    void (*fieldsAreTexts)(int count) = nullptr;
};
ArrivalHooks& arrivalHooks();

} // namespace zr
