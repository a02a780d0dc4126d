/*
 * Joins texts that are linked as columns into one text with columns, and takes such a text apart
 * again. On reading, columnsIn parses the extended data, then join appends the contents of the
 * other texts, discards them and has rememberParts store how long each part was. On writing, the
 * constructor of LinkedColumns calls textsOf, which cuts the contents at the stored lengths if the
 * text is still formed as it was then, and otherwise where its columns end now. dataOf makes the
 * linking data, for which every column but the first needs a handle; handleCount() adds these up.
 */
#include "database/exchange/others/linked_columns.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <type_traits>
#include <utility>

#include "database/classic/stored_lists.h"
#include "database/classic_lists.h"
#include "database/open_objects.h"
#include "database/text/coded_text.h"
#include "database/text/written_paragraphs.h"
#include "database/ZrDbHandle.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbSpace.h"
#include "runtime/resbuf.h"

namespace zr
{

namespace
{

namespace DataCode
{
constexpr int Text = 1000, Program = 1001, Handle = 1005, Real = 1040, Short = 1070, Long = 1071;
}

// What the data begin and end with, behind letters of the program that wrote them.
constexpr const wchar_t *beginMark = L"_BEGIN", *endMark = L"_END";
// With a mark behind them these make the ends of the texts in the data, such as
// "MTEXT_COLUMNS_BEGIN". isMark compares only the end, whatever letters the program put before.
constexpr const wchar_t *form = L"MTEXT_COLUMN_INFO", *members = L"MTEXT_COLUMNS",
                        *definedHeight = L"MTEXT_DEFINED_HEIGHT";

// Numbers come in pairs: which one, and its value.
namespace Which
{
constexpr int Height = 46, MemberCount = 47, Width = 48, Gutter = 49, HeightCount = 50, Kind = 75, Count = 76,
              IsReversed = 78, HasOneHeight = 79;
}

// `others` keeps the handles in the order of the columns, without the first, whose data name them.
// A height of 0 means that none was told, and join then leaves the text's own.
struct FoundColumns {
    TextColumns columns;
    double height = 0;
    std::vector<std::uint64_t> others;
};

bool isMark(const resbuf& item, const ZrString& mark)
{
    // The type has to be tested first: other items hold no string in their value.
    return item.restype == DataCode::Text && ZrString(item.value.stringValue).ends_with(mark);
}

bool beginsPart(const resbuf& item)
{
    return std::ranges::any_of(std::initializer_list<ZrString>{form, members, definedHeight},
                               [&](const ZrString& part) { return isMark(item, part + beginMark); });
}

// Width, gutter and height are taken only from reals, and an unknown kind is passed over. A count
// that isn't a short becomes 0. Numbers without a branch here, such as MemberCount, have no
// effect.
void takePair(FoundColumns& linked, int what, const resbuf& value)
{
    TextColumns& columns = linked.columns;
    const bool isReal = value.restype == DataCode::Real;
    const double real = isReal ? value.value.realValue : 0;
    const int whole = value.restype == DataCode::Short ? value.value.shortValue : 0;
    if (what == Which::Kind && (whole == TextColumns::Static || whole == TextColumns::Dynamic))
        columns.kind = static_cast<TextColumns::Kind>(whole);
    else if (what == Which::Count)
        columns.count = whole;
    else if (what == Which::Width && isReal)
        columns.width = real;
    else if (what == Which::Gutter && isReal)
        columns.gutter = real;
    else if (what == Which::Height && isReal)
        linked.height = real;
}

// The outer loop looks for a beginning, the inner one reads up to the next text, which is the end
// mark. A real behind its number, as with Which::Width, is used up together with it; only reals
// that stand alone become heights of columns.
FoundColumns columnsIn(const resbuf* data)
{
    FoundColumns linked;
    for (const resbuf* item = data; item; item = item->next) {
        if (!beginsPart(*item))
            continue;
        for (item = item->next; item && item->restype != DataCode::Text; item = item->next) {
            if (item->restype == DataCode::Handle)
                linked.others.push_back(ZrDbHandle(item->value.stringValue).value());
            if (item->restype == DataCode::Real)
                linked.columns.heights.push_back(item->value.realValue);
            // A number without a value behind it is passed over, so that the end mark isn't taken
            // for one.
            if (item->restype != DataCode::Short || !item->next || item->next->restype == DataCode::Text)
                continue;
            const int what = item->value.shortValue;
            item = item->next;
            // How many heights follow needn't be known: the reals behind are gathered one by one
            // above.
            if (what != Which::HeightCount)
                takePair(linked, what, *item);
        }
        // The inner loop may have reached the end of the data, and the step of the outer one needs
        // an item.
        if (!item)
            break;
    }
    return linked;
}

// A program's name waits in `program` until something outside the columns' parts follows it. So a
// program that had nothing but columns leaves no bare name behind: name A, a part, name B, a
// string become name B and the string.
ValueList withoutColumns(ValueList data)
{
    ValueListBuilder rest;
    ValueList program; // whose name isn't in the rest yet
    bool isPart = false;
    for (resbuf* next = data.release(); next;) {
        // Each item is cut from the chain before it is looked at, so it can be moved or dropped
        // alone.
        ValueList item(std::exchange(next, next->next));
        item->next = nullptr;
        isPart |= beginsPart(*item);
        const bool isEnd = isPart && isMark(*item, endMark);
        if (item->restype == DataCode::Program) {
            program = std::move(item);
        } else if (!isPart) {
            rest.add(program.release());
            rest.add(item.release());
        }
        // Only now, as the end mark itself still belongs to the part and must be dropped with it.
        isPart &= !isEnd;
    }
    return rest.take();
}

// What decides where columns end besides the words, in heights of a letter: all may grow together.
std::vector<double> formOf(const ZrDbMText& text)
{
    const TextColumns& columns = text.columns();
    std::vector<double> form{columns.width, text.height()};
    form.insert(form.end(), columns.heights.begin(), columns.heights.end());
    // A width of 100 with letters of 2.5 gives 40, and so does 200 with 5: scaling the whole text
    // keeps its parts. Line spacing and count are no lengths, and so are added after the division.
    for (double& size : form)
        size /= text.textHeight();
    form.push_back(text.lineSpacingFactor());
    form.push_back(columns.count);
    return form;
}

// The handle stays when the style gets another name, so renaming it doesn't void the parts.
ZrString styleOf(const ZrDbMText& text)
{
    return text.textStyle().handle().toString();
}

// Where its columns ended: with other fonts it would have other lines.
void rememberParts(ZrDbMText& text, const std::vector<std::size_t>& lengths)
{
    ValueListBuilder data;
    // The data of the columns go, as the text has its columns itself now; left in, they would link
    // it to texts that are gone.
    data.add(withoutColumns(ValueList(text.xData())).release());
    // The lengths, then the sizes, then the style: rememberedParts and isFormedAs read them in
    // this order.
    data.add(DataCode::Program).stringValue = strsave(originalProgram);
    for (const std::size_t length : lengths)
        data.add(DataCode::Long).longValue = static_cast<std::int32_t>(length);
    for (const double size : formOf(text))
        data.add(DataCode::Real).realValue = size;
    data.add(DataCode::Handle).stringValue = strsave(styleOf(text));
    text.imp()->needExtras().xdata = packedList(data.take().get());
    text.imp()->updateStubFlags();
}

// The first column has its own place in the file: the whole text lies where that leaves it.
void placeAround(ZrDbMText& text, double heightOfFirst, std::size_t parts)
{
    // Attachments count by rows of three from the top left, so `side` is 0 for left, 1 for centre
    // and 2 for right, and `row` likewise from the top.
    const TextColumns& columns = text.columns();
    const int side = (text.attachment() - 1) % 3, row = (text.attachment() - 1) / 3; // in halves of the text
    // Static columns take up their place even when there are fewer texts than columns.
    const std::size_t count =
        columns.kind == TextColumns::Static ? std::max<std::size_t>(parts, columns.count) : parts;
    // With a width of 40, a gutter of 10 and three columns the whole is 100 wider than the first.
    // A centred text therefore moves 50 along, one at the right 100. The attachment then goes to
    // the top row, for which the point rises by half the first column's height for each row.
    const double further = (columns.width + columns.gutter) * static_cast<double>(count - 1);
    const ZrGeVector3d along = text.direction(), up = text.normal().crossProduct(along);
    text.setLocation(text.location() + along * (further * side / 2) + up * (heightOfFirst * row / 2));
    text.setAttachment(static_cast<ZrDbMText::AttachmentPoint>(ZrDbMText::kTopLeft + side));
}

void join(ZrDbImpDatabase& drawing, ZrDbMText& text, FoundColumns linked)
{
    ZrString contents = text.contents();
    std::vector<std::size_t> lengths{contents.size()};
    std::vector<ZrDbStub*> others;
    for (const std::uint64_t handle : linked.others) {
        ZrDbStub* const stub = drawing.find(handle);
        const auto* const other =
            stub && !stub->isErased() ? ZrDbMText::cast(stub->objectInMemory()) : nullptr;
        // A handle that leads to no text, or to this one, is skipped, and the columns close up.
        if (!other || other == &text)
            continue;
        contents += other->contents();
        lengths.push_back(other->contents().size());
        others.push_back(stub);
    }
    if (linked.columns.kind != TextColumns::Dynamic)
        linked.columns.heights.clear();
    // Nothing has been changed up to here, so the texts simply stay separate.
    if (!linked.columns.isPossible())
        return;
    // Has to be measured before setContents: afterwards the height would be that of the joined
    // text, and placeAround needs the first column's.
    const double heightOfFirst = text.actualHeight();
    text.setContents(contents);
    text.setColumns(linked.columns);
    placeAround(text, heightOfFirst, lengths.size());
    if (linked.height > 0)
        text.setHeight(linked.height);
    // Only now, when their contents are in the text. They leave their space before they are
    // discarded; joinLinkedColumns then meets them erased.
    for (ZrDbStub* const other : others) {
        if (ZrDbSpace* const space = zrdbSpaceOf(other->owner))
            space->remove(other);
        drawing.discard(other);
    }
    rememberParts(text, lengths);
}

// Older drawings only tell how long the parts are.
bool isFormedAs(const ZrDbMText& text, const resbuf* form)
{
    constexpr double tolerance = 1e-6;
    for (const double size : form ? formOf(text) : std::vector<double>()) {
        // The tolerance is relative above 1: for a size of 40 it is 0.00004. Written as a
        // negation, the test also refuses a stored value that is no number.
        if (!form || form->restype != DataCode::Real ||
            !(std::abs(form->value.realValue - size) <= tolerance * std::max(1.0, size)))
            return false;
        form = form->next;
    }
    return !form || (form->restype == DataCode::Handle && styleOf(text) == form->value.stringValue);
}

// None: somebody has written in it since, or given it other letters or columns.
std::vector<ZrString> rememberedParts(const ZrDbMText& text)
{
    // The first item is the program's name, so the lengths begin behind it. Each has to fit into
    // what is left, and together they have to use up the contents: 5 and 3 fit eight letters, but
    // with nine the answer is empty and textsOf turns to partsAsShown.
    const ValueList data(text.xData(originalProgram));
    std::vector<ZrString> parts;
    std::size_t from = 0;
    const resbuf* item = data ? data->next : nullptr;
    for (; item && item->restype == DataCode::Long; item = item->next) {
        const std::size_t left = text.contents().size() - from;
        if (item->value.longValue < 0 || static_cast<std::size_t>(item->value.longValue) > left)
            return {};
        parts.push_back(text.contents().substr(from, static_cast<std::size_t>(item->value.longValue)));
        from += parts.back().size();
    }
    return from == text.contents().size() && isFormedAs(text, item) ? parts : std::vector<ZrString>();
}

std::vector<ZrString> partsAsShown(const ZrDbMText& text)
{
    WrittenParagraphs written;
    text.show(written);
    const std::vector<ParagraphForm> forms = written.forms();
    const std::vector<TextUnit> letters = unitsOf(text.contents(), true);
    const CodedText whole(text.contents(), letters);
    std::vector<ZrString> parts;
    auto from = letters.begin();
    auto firstForm = forms.begin();
    for (const WrittenParagraphs::Column& column : written.columns()) {
        const bool isLast = &column == &written.columns().back();
        // The last column takes all that is left, so no letter gets lost; the others end within
        // the letters in any case.
        const auto to =
            isLast ? letters.end()
                   : letters.begin() + static_cast<std::ptrdiff_t>(std::min(column.to, letters.size()));
        const ZrString part =
            whole.contents(static_cast<int>(from - letters.begin()), static_cast<int>(to - letters.begin()));
        // A part with two line ends touches three paragraphs, so it gets the forms from firstForm
        // up to and including lastForm. The next part begins with lastForm again, as the paragraph
        // that the column cut goes on there.
        const auto lastForm = firstForm + std::ranges::count(from, to, L'\n', &TextUnit::letter);
        CodedText formed(part, unitsOf(part, true));
        formed.setForms({firstForm, lastForm + 1});
        parts.push_back(formed.contents());
        from = to;
        firstForm = lastForm;
    }
    return parts;
}

LinkedColumns::Texts textsOf(const ZrDbMText& text)
{
    std::vector<ZrString> parts = rememberedParts(text);
    if (parts.empty())
        parts = partsAsShown(text);
    const TextColumns& columns = text.columns();
    if (columns.kind == TextColumns::Static) // also those without letters
        parts.resize(std::max(parts.size(), static_cast<std::size_t>(columns.count)));
    // The reverse of placeAround: from the point of the whole text back to the top of the first
    // column. With three columns, a step of 50 and the point at the right, the first lies 100
    // back, and the others follow at 50 and 100 from it.
    const int side = (text.attachment() - 1) % 3, row = (text.attachment() - 1) / 3; // in halves of the text
    const double step = columns.width + columns.gutter,
                 further = step * static_cast<double>(parts.size() - 1); // than the first column
    const ZrGeVector3d along = text.direction(), up = text.normal().crossProduct(along);
    const ZrGePoint3d first =
        text.location() - along * (further * side / 2) + up * (text.actualHeight() * row / 2);
    LinkedColumns::Texts texts;
    for (const ZrString& part : parts) {
        // The clone brings style, direction and letters along; columns, contents, width and place
        // are then set for the one column.
        std::unique_ptr<ZrDbMText>& column = texts.emplace_back(ZrDbMText::cast(text.clone()));
        column->setColumns({});
        column->setContents(part);
        column->setWidth(columns.width);
        column->setAttachment(static_cast<ZrDbMText::AttachmentPoint>(ZrDbMText::kTopLeft + side));
        // emplace_back came before, so size() - 1 is the index of this column, and the first isn't
        // moved.
        column->setLocation(first + along * (step * static_cast<double>(texts.size() - 1)));
    }
    return texts;
}

} // namespace

void joinLinkedColumns(ZrDbImpDatabase& drawing)
{
    // Gathered first and joined afterwards, as join discards texts, which must not happen while
    // forEachOf goes through them.
    std::vector<ZrDbStub*> texts;
    drawing.forEachOf<ZrDbMText>([&](ZrDbStub& stub) {
        const auto* const text = ZrDbMText::cast(stub.objectInMemory());
        if (text && text->imp()->extras() && !text->imp()->extras()->xdata.empty())
            texts.push_back(&stub);
    });
    for (ZrDbStub* const stub : texts) {
        if (stub->isErased()) // it was one of the others
            continue;
        const ZrDbObjectPointer<ZrDbMText> text(ZrDbObjectId(stub), ZrDb::kForWrite);
        if (!text)
            continue;
        const ValueList data(text->xData());
        FoundColumns linked = columnsIn(data.get());
        if (linked.columns.kind != TextColumns::None)
            join(drawing, *text, std::move(linked));
    }
}

LinkedColumns::LinkedColumns(ZrDbImpDatabase& drawing)
{
    drawing.forEachOf<ZrDbMText>([&](ZrDbStub& stub) {
        const auto* const text = stub.isErased() ? nullptr : ZrDbMText::cast(stub.slowObject());
        Texts texts = text && text->columns().kind != TextColumns::None ? textsOf(*text) : Texts();
        if (texts.size() < 2)
            return;
        // The first column is written as the text itself and needs no new handle: three columns
        // add two.
        m_handleCount += texts.size() - 1;
        m_texts[&stub] = std::move(texts);
    });
}

const LinkedColumns::Texts* LinkedColumns::of(const ZrDbEntity& text) const
{
    const auto found = m_texts.find(text.objectId());
    return found == m_texts.end() ? nullptr : &found->second;
}

ValueList LinkedColumns::dataOf(const ZrDbMText& text, const Texts& texts, const ZrString& program,
                                std::uint64_t firstHandle)
{
    ValueListBuilder data;
    const auto mark = [&](const ZrString& part, const wchar_t* end) {
        data.add(DataCode::Text).stringValue = strsave(program + L"_" + part + end);
    };
    // The type of the value decides how it is stored: a double as a real, anything else as a
    // short. takePair reads the width, gutter and height only as reals.
    const auto tell = [&](int which, auto value) {
        data.add(DataCode::Short).shortValue = static_cast<short>(which);
        if constexpr (std::is_same_v<decltype(value), double>)
            data.add(DataCode::Real).realValue = value;
        else
            data.add(DataCode::Short).shortValue = static_cast<short>(value);
    };
    const TextColumns& columns = text.columns();
    const bool isDynamic = columns.kind == TextColumns::Dynamic, hasOwnHeights = !columns.heights.empty();
    data.add(DataCode::Program).stringValue = strsave(program);
    mark(form, beginMark);
    tell(Which::Kind, int{columns.kind});
    tell(Which::HasOneHeight, isDynamic && !hasOwnHeights ? 1 : 0);
    tell(Which::Count, texts.size());
    tell(Which::IsReversed, 0);
    tell(Which::Width, columns.width);
    tell(Which::Gutter, columns.gutter);
    if (hasOwnHeights) {
        tell(Which::HeightCount, texts.size());
        // Each text gets a height, 0 where the columns have none: heights of 10 and 8 with three
        // texts give 10, 8, 0.
        for (std::size_t i = 0; i < texts.size(); ++i)
            data.add(DataCode::Real).realValue = i < columns.heights.size() ? columns.heights[i] : 0;
    }
    mark(form, endMark);
    mark(members, beginMark);
    tell(Which::MemberCount, texts.size());
    // The count above includes the first text, the handles don't: three texts name firstHandle and
    // the one after it. The caller has to give the other texts these handles in the same order.
    for (std::size_t i = 0; i + 1 < texts.size(); ++i)
        data.add(DataCode::Handle).stringValue = strsave(ZrDbHandle(firstHandle + i).toString());
    mark(members, endMark);
    if (!hasOwnHeights) {
        mark(definedHeight, beginMark);
        tell(Which::Height, text.height());
        mark(definedHeight, endMark);
    }
    // What the program keeps besides follows under the same name.
    ValueListBuilder others;
    // Items belong to the last name before them. Those of this program go right behind the
    // columns, without their name, which is already in; all others wait in a list of their own and
    // come last, so that none of them ends up under the wrong name.
    bool isSame = false;
    for (resbuf* next = withoutColumns(zrdbDataOfPrograms(text)).release(); next;) {
        resbuf* const item = std::exchange(next, next->next);
        item->next = nullptr;
        const bool isName = item->restype == DataCode::Program;
        if (isName)
            isSame = program.equalsNoCase(item->value.stringValue);
        if (isName && isSame)
            zrutRelRb(item);
        else
            (isSame ? data : others).add(item);
    }
    data.add(others.take().release());
    return data.take();
}

} // namespace zr
