/*
 * Gives a new block reference its attributes, one for each attribute definition in the block that
 * is not constant. insatt makes each attribute with the default text, hands it to the reference
 * and only then lets askValue ask for another text. Those marked for verification are asked a
 * second time after the walk. The reference must have its place, scale and rotation before the
 * call, because its transform positions the attributes.
 */
#include "blocks/private/attribute_values.h"

#include "application/messages.h"
#include "base/codes.h"
#include "blocks/message_names.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbSpace.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "variables/system_variables.h"

namespace
{
bool askValue(const ZrString& question, ZrDbAttribute& attribute)
{
    // Only the display is cut, the attribute keeps its whole text. A question of 80 characters and
    // a default of 100 give 182 with the opening bracket; 160 remain, so 78 characters of the
    // default are seen.
    constexpr std::size_t longestQuestion = 80, longestLine = 160;
    const ZrString before = attribute.textString();
    ZrString text = question.substr(0, longestQuestion);
    if (!before.empty())
        text = (text + L" <" + before).substr(0, longestLine) + L">";
    ZrString value;
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(L"%s", text + L": ");
    input.gline(value);
    // Enter leaves the default, and a cancel discards what was typed.
    if (!cancel() && !value.empty())
        attribute.setTextString(value);
    return !cancel();
}
} // namespace

bool insatt(ZrDbBlockReference& reference)
{
    struct Question {
        ZrString text;
        ZrDbAttribute* attribute;
    };
    // The pointers stay usable after the walk because the reference holds the attributes.
    std::vector<Question> toVerify;
    const bool asks = getSysVarInt(L"ATTREQ", 1) != 0;
    bool isAnnounced = false;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(reference.blockTableRecord()); walk.currentStub(); walk.nextStub()) {
        const ZrDbObjectPointer<ZrDbAttributeDefinition> pattern(walk.currentStub());
        if (!pattern || pattern->isConstant())
            continue;
        auto made = std::make_unique<ZrDbAttribute>();
        made->setAttributeFromBlock(pattern, reference.blockTransform());
        made->setTextString(pattern->textString());
        ZrDbAttribute* const attribute = made.get();
        if (reference.appendAttribute(attribute) != Zorv::eOk)
            return false;
        // The reference has taken the attribute over; without the release it would be deleted
        // twice.
        made.release();
        // With ATTREQ at 0, or for a preset one, the default text stands and verification is
        // skipped too.
        if (!asks || pattern->isPreset())
            continue;
        // The heading appears once, and not at all when nothing is asked.
        if (!std::exchange(isAnnounced, true))
            aprint(rcCoreMsg(Message::AttributesFollow));
        const ZrString question = pattern->prompt().empty() ? pattern->tag() : pattern->prompt();
        if (!askValue(question, *attribute))
            return false;
        if (pattern->isVerified())
            toVerify.push_back({question, attribute});
    }
    if (!toVerify.empty())
        aprint(rcCoreMsg(Message::VerifyAttributes));
    // The text given in the first round is now offered as the default. The first cancel ends the
    // round and makes the whole call fail.
    return std::ranges::all_of(toVerify,
                               [](const Question& each) { return askValue(each.text, *each.attribute); });
}
