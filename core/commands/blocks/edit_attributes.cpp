// ATTEDIT: changes texts of references in the drawing, one after the other, or a word in all of them.
#include <algorithm>
#include <cmath>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/codes.h"
#include "blocks/attribute_dialogs.h"
#include "blocks/message_names.h"
#include "commandloop/Command.h"
#include "database/classic_print.h"
#include "database/dynamic_blocks.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbFullSubentPath.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "drawing/new_curves.h"
#include "geometry/area.h"
#include "geometry/matrices.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "properties/layer_names.h"
#include "properties/property_values.h"
#include "regeneration/highlight.h"
#include "selection/document_selections.h"
#include "selection/pick_first.h"
#include "selection/ZrEidSelHandler.h"
#include "text/paragraph_questions.h"
#include "transients/x_markers.h"
#include "variables/system_variables.h"
#include "viewports/ZrViewport.h"

namespace
{
struct Place {
    ZrDbObjectId reference, attribute;
};

using Change = std::function<void(ZrDbAttribute&)>;

bool change(const Place& place, const Change& to)
{
    const ZrDbObjectPointer<ZrDbAttribute> attribute(place.attribute, ZrDb::kForWrite);
    if (attribute)
        to(*attribute);
    return attribute.object();
}

bool hasParagraphs(const Place& place)
{
    const ZrDbObjectPointer<ZrDbAttribute> attribute(place.attribute);
    return attribute && attribute->isMTextAttribute();
}

bool isLocked(ZrDbObjectId entity)
{
    const ZrDbObjectPointer<ZrDbEntity> object(entity);
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(object ? object->layerId() : ZrDbObjectId());
    return layer && layer->isLocked();
}

// Every place where it stands; none inside another. Nothing to replace: the new text goes in front.
ZrString replaced(const ZrString& text, const ZrString& from, const ZrString& to)
{
    if (from.empty())
        return to + text;
    ZrString result;
    std::size_t start = 0;
    for (std::size_t found; (found = text.find(from, start)) != ZrString::npos; start = found + from.size())
        result += text.substr(start, found - start) + to;
    return result + text.substr(start);
}

// ---- Which texts

class AttributeSearch
{
public:
    bool ask() // false: cancelled
    {
        return askSymbolName(Message::AskBlocksToEdit, m_block, L"*") &&
               askText(Message::AskTagsToEdit, m_tag, L"*") &&
               askText(Message::AskValuesToEdit, m_value, L"*");
    }

    // A click on one of the texts means that one alone.
    void lookInto(ZrDbObjectId id, const ZrGePoint3d* click = nullptr)
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        if (!reference ||
            !wcmatch(ZrDbSymbolUtilities::getSymbolName(
                         ZrDbBlockRepresentation::originalBlockTableRecord(reference->blockTableRecord())),
                     m_block, true))
            return;
        const ZrDbAttribute* clicked = nullptr;
        for (int i = 0; click && i < reference->numAttributes(); ++i)
            if (const ZrDbAttribute* const attribute = reference->attributeAt(i);
                attribute && isUnder(*attribute, *click))
                clicked = attribute;
        for (int i = 0; i < reference->numAttributes(); ++i)
            if (const ZrDbAttribute* const attribute = reference->attributeAt(i);
                attribute && (!clicked || attribute == clicked) && wcmatch(attribute->tag(), m_tag, true) &&
                wcmatch(attribute->plainText(), m_value, false))
                isLocked(attribute->objectId()) ? void(++locked)
                                                : found.push_back({id, attribute->objectId()});
    }

    std::vector<Place> found;
    int locked = 0;

private:
    static bool isUnder(const ZrDbAttribute& text, const ZrGePoint3d& click)
    {
        ZrArray<ZrGePoint3d> corners;
        if (text.getBoundingPoints(corners) != Zorv::eOk)
            return false;
        const auto seen = [](const ZrGePoint3d& point) {
            const ZrGePoint3d place = GetCurVP()->cvwtd(point);
            return ZrGePoint2d(place.x, place.y);
        };
        std::vector<ZrGePoint2d> frame;
        std::ranges::transform(corners, std::back_inserter(frame), seen);
        return zr::contains(frame, seen(click));
    }

    ZrString m_block, m_tag, m_value;
};

void searchSelection(AttributeSearch& search)
{
    if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace) < 1) // the texts will be marked
        return;
    const SSet& selected = documentSelections()->previous;
    const std::vector<PickedPlace> clicks = placesOf(selected);
    for (const ent_id& each : selected) {
        const auto click = std::ranges::find(clicks, each.entity, &PickedPlace::entity);
        search.lookInto(each.entity, click == clicks.end() ? nullptr : &click->point);
    }
}

void searchDrawing(AttributeSearch& search)
{
    for (const ZrDbObjectId space : {curDwg->modelSpaceId(), curDwg->paperSpaceId()}) {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(space); walk.currentStub(); walk.nextStub())
            search.lookInto(walk.currentStub());
    }
}

// ---- What happens to them

// A line, or several for texts with paragraphs. False: cancelled.
bool askNewText(unsigned question, bool hasParagraphs, ZrString& text)
{
    return askText(question, text) && (!hasParagraphs || askFurtherParagraphs(text));
}

void replaceIn(ZrDbAttribute& attribute, const ZrString& from, const ZrString& to)
{
    const std::unique_ptr<ZrDbMText> paragraphs =
        from.empty() ? nullptr : attribute.getMTextAttribute(); // their codes stay
    if (!paragraphs)
        attribute.setTextString(replaced(attribute.textString(), from, to));
    else if (replaceStringInMText(paragraphs.get(), from, to))
        attribute.setTextString(paragraphs->contents());
}

bool askReplacement(ZrString& from, ZrString& to) // false: cancelled, or nothing would change
{
    return askText(Message::AskOldText, from) && askText(Message::AskNewText, to) &&
           !(from.empty() && to.empty());
}

void replaceInAll(const std::vector<Place>& places)
{
    ZrString from, to;
    if (!askReplacement(from, to))
        return;
    for (const Place& place : places)
        change(place, [&](ZrDbAttribute& text) { replaceIn(text, from, to); });
}

// The text that is being changed stands out, with a cross as large as its letters where it begins.
class Marked
{
public:
    explicit Marked(const Place& place)
    {
        m_path.objectIds() = {place.reference, place.attribute};
        highlightPath(m_path, true);
        if (const ZrDbObjectPointer<ZrDbAttribute> text(place.attribute); text)
            m_cross.emplace(text->position(), white, text->height() / 2 / GetCurVP()->settings().view.height);
    }
    ~Marked() { highlightPath(m_path, false); }
    Marked(const Marked&) = delete;
    Marked& operator=(const Marked&) = delete;

private:
    static constexpr unsigned short white = 7;
    ZrDbFullSubentPath m_path;
    std::optional<XmarkId> m_cross;
};

class OneText
{
public:
    explicit OneText(const Place& place) : m_place(place) {}

    // Until the user wants the next one. False: cancelled.
    bool edit()
    {
        for (;;) {
            const int option = askOption();
            if (option == UDStatus::Cancelled)
                return false;
            if (option < 1 || option > static_cast<int>(std::size(actions)))
                return true;
            (this->*actions[option - 1])();
            if (cancel())
                return false;
        }
    }

private:
    int askOption() const
    {
        const Marked marked(m_place);
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::AttributeKeywords));
        input.prompt(rcCoreMsg(Message::AskAttributeChange));
        return input.GetKeyword();
    }

    template <class Value> Value now(Value (ZrDbText::*get)() const) const
    {
        const ZrDbObjectPointer<ZrDbAttribute> text(m_place.attribute);
        return text ? (text.object()->*get)() : Value{};
    }

    void value()
    {
        constexpr int part = 1;
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::ValueKeywords));
        input.prompt(rcCoreMsg(Message::AskWholeOrPart));
        const int option = input.GetKeyword();
        if (option == part)
            return replaceInAll({m_place});
        ZrString text;
        if (option != UDStatus::Cancelled && askNewText(Message::AskNewValue, hasParagraphs(m_place), text))
            change(m_place, [&](ZrDbAttribute& attribute) { zrdbWriteText(&attribute, text); });
    }

    void position()
    {
        ZrGePoint3d place;
        if (askPoint(rcCoreMsg(Message::AskNewPlace), place) == UDStatus::Value)
            change(m_place, [&](ZrDbAttribute& text) {
                text.isJustified() ? text.setAlignmentPoint(inWorld(place))
                                   : text.setPosition(inWorld(place));
                text.realign(curDwg);
            });
    }

    // Texts that run between two ends take their direction from them, and aligned ones their height, too.
    bool isSaidByEnds(bool isHeight) const
    {
        const ZrDbText::Horizontal mode = now(&ZrDbText::horizontalMode);
        const bool isSaid = mode == ZrDbText::kAligned || (mode == ZrDbText::kFit && !isHeight);
        if (isSaid)
            refuseAnswer(Message::SaidByItsEnds);
        return isSaid;
    }

    void height()
    {
        if (isSaidByEnds(true))
            return;
        double height = now(&ZrDbText::height);
        const ZrString question = ZrString::format(rcCoreMsg(Message::AskNewHeight), height);
        if (askDistance(question, height, nullptr, {}, lastInputPoint()) == UDStatus::Value)
            change(m_place, [&](ZrDbAttribute& text) {
                text.setHeight(height);
                text.realign(curDwg);
            });
    }

    void angle()
    {
        if (isSaidByEnds(false))
            return;
        double angle = 0;
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(Message::AskNewAngle));
        if (input.GetOrientationAngle(&angle) == UDStatus::Value)
            change(m_place, [&](ZrDbAttribute& text) {
                text.setRotation(angle);
                text.realign(curDwg);
            });
    }

    void style()
    {
        ZrString name;
        ZrDbObjectId style;
        const auto isMissing = [&](const ZrString& typed) {
            return SymUtil::getSymbolId(SymUtil::kTextStyle, typed, style, curDwg) == Zorv::eOk
                       ? 0
                       : Message::NoSuchStyle;
        };
        if (askFittingName(Message::AskNewStyle, name, isMissing))
            change(m_place, [&](ZrDbAttribute& text) {
                text.setTextStyle(style);
                text.realign(curDwg);
            });
    }

    void layer()
    {
        ZrString name;
        const auto isMissing = [](const ZrString& typed) {
            return layerNamed(typed).isNull() ? Message::NoSuchLayerOfText : 0;
        };
        if (askFittingName(Message::AskNewLayer, name, isMissing))
            change(m_place, [&](ZrDbAttribute& text) { text.setLayer(layerNamed(name)); });
    }

    void colour()
    {
        ZrCmColor colour;
        if (const ZrDbObjectPointer<ZrDbAttribute> text(m_place.attribute); text)
            colour = text->color();
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.GetColorPromptHelper(rcCoreMsg(Message::AskNewColour), &colour);
        if (input.GetColor(ColourChoice::ByBlock | ColourChoice::ByLayer, colour) == UDStatus::Value)
            change(m_place, [&](ZrDbAttribute& text) { text.setColor(colour); });
    }

    static constexpr void (OneText::*actions[])() = {&OneText::value, &OneText::position, &OneText::height,
                                                     &OneText::angle, &OneText::style,    &OneText::layer,
                                                     &OneText::colour};
    const Place m_place;
};

void reportFound(std::size_t count, int locked)
{
    aprintf(rcCoreMsg(Message::FoundTexts), static_cast<int>(count));
    if (locked > 0)
        aprintf(rcCoreMsg(Message::MoreTextsAreLocked), locked);
}
} // namespace

void cchATTEDIT()
{
    if (!curDwg)
        return;
    const bool isOneByOne = yorn(rcCoreMsg(Message::AskOneByOne), 1);
    if (cancel())
        return;
    const bool isSelected = isOneByOne || yorn(rcCoreMsg(Message::AskSelectedOnly), 1);
    AttributeSearch search;
    if (cancel() || !search.ask())
        return;
    isSelected ? searchSelection(search) : searchDrawing(search);
    if (cancel())
        return;
    reportFound(search.found.size(), search.locked);
    if (search.found.empty())
        return;
    if (isOneByOne)
        std::ranges::all_of(search.found, [](const Place& place) { return OneText(place).edit(); });
    else
        replaceInAll(search.found);
}

void ccATTEDIT()
{
    auto* const dialog = Command::UseCommandLineUI() ? nullptr : attributeDialog<void()>("MFCAttributeEdit");
    dialog ? dialog() : cchATTEDIT();
}

// One text of each picked reference: the n-th with that tag.
void ccATTRIBUTEEDIT()
{
    if (!hasPickedFirst())
        return cchATTEDIT();
    ZrString tag, value;
    unsigned number = 0;
    if (ZrEidSelHandler().MakeEntitySelection() < 1 || !askText(Message::AskTagToChange, tag))
        return;
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskWhichOfTag));
    const int status = input.GetUnsignedLongInteger(&number);
    if (status != UDStatus::Value && status != UDStatus::Null)
        return;
    std::vector<Place> places;
    for (const ent_id& each : documentSelections()->previous) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(each.entity);
        unsigned before = 0;
        for (int i = 0; reference && i < reference->numAttributes(); ++i) {
            const ZrDbAttribute* const attribute = reference->attributeAt(i);
            if (attribute && (tag.empty() || attribute->tag().equalsNoCase(tag)) && before++ == number)
                places.push_back({each.entity, attribute->objectId()});
        }
    }
    const int locked =
        static_cast<int>(std::erase_if(places, [](const Place& each) { return isLocked(each.attribute); }));
    reportFound(places.size(), locked);
    if (!places.empty() &&
        askNewText(Message::AskNewValue, std::ranges::any_of(places, hasParagraphs), value))
        for (const Place& place : places)
            change(place, [&](ZrDbAttribute& text) { zrdbWriteText(&text, value); });
}
