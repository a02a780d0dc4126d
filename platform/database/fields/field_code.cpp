/*
 * Turns a text with fields in it into a tree and back. `read` cuts the text at the markers: a node
 * keeps its letters up to the first field inside, then the fields themselves, each with the
 * letters behind it, and the root stands for the whole text. The other methods walk this tree to
 * write it as typed, to fill it with values, to fit it to a text that was edited or scaled, or to
 * store it. Filling uses the values last set in the nodes; nothing here calculates them.
 */
#include "database/fields/field_code.h"

#include <algorithm>
#include <cwchar>

#include "database/text/paragraph_codes.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbMText.h"

namespace zr
{

namespace
{

constexpr std::size_t markerSize = 2;
constexpr int deepest = 8; // foreign drawings may nest them as they like
// `read` and `in` keep to the same two limits, so a tree that was read from a text can also be
// read back from a file.
constexpr std::size_t mostInside = 1000;

struct FieldRange {
    std::size_t first, last; // with the markers, and behind them
};

// The next field, with all that it holds.
bool findField(const ZrString& text, std::size_t from, FieldRange& found)
{
    constexpr const wchar_t* begins = L"%<\\";
    found.first = text.find(begins, from);
    if (found.first == ZrString::npos)
        return false;
    // Steps from marker to marker, always to the nearer one, and counts how many fields are open.
    // In `a%<\X %<\Y>% b>%c` the count goes 1, 2, 1, 0, which gives first 1 and last 16. If the
    // count never gets back to 0 there is no field, even if a closed one stands further inside.
    std::size_t begin = found.first, end = text.find(fieldEnd, begin);
    for (int open = 0; end != ZrString::npos;) {
        found.last = std::min(begin, end) + markerSize;
        open += begin < end ? 1 : -1;
        if (open == 0)
            return true;
        if (begin < end)
            begin = text.find(begins, found.last);
        else
            end = text.find(fieldEnd, found.last);
    }
    return false;
}

template <class Write> ZrString join(const FieldCode& field, const Write& write)
{
    ZrString text = field.code;
    for (const FieldCode& each : field.inside)
        text += write(each) + each.after;
    return text;
}

} // namespace

FieldCode::FindObject FieldCode::objectsOf(const ZrDbDatabase* drawing)
{
    // The function keeps only the pointer, so the drawing has to outlive it.
    return [drawing](const ZrDbHandle& handle) {
        ZrDbObjectId object;
        if (drawing)
            drawing->getZrDbObjectId(object, false, handle);
        return object;
    };
}

FieldCode FieldCode::read(const ZrString& text, const FindObject& findObject, int depth)
{
    FieldCode field;
    // Only a field can name an object; at depth 0 the same letters are plain text. The handle is
    // kept as an object id and not in `code`, which is why `typed` writes it anew.
    if (depth > 0 && text.starts_with(namesObject)) {
        field.code = namesObject;
        const ZrString handle = text.substr(ZrString(namesObject).size()).trim();
        field.object = findObject(ZrDbHandle(handle.c_str()));
        return field;
    }
    std::size_t from = 0;
    // Points to where the letters before the next field belong: first `code`, then the `after` of
    // the field read last. It is used before push_back and set again behind it, because a growing
    // vector moves its elements. Once a limit is reached, the rest stays there as plain text,
    // markers included.
    ZrString* before = &field.code;
    for (FieldRange found;
         depth < deepest && field.inside.size() < mostInside && findField(text, from, found);) {
        *before = text.substr(from, found.first - from);
        const std::size_t size = found.last - found.first - 2 * markerSize;
        field.inside.push_back(read(text.substr(found.first + markerSize, size), findObject, depth + 1));
        before = &field.inside.back().after;
        from = found.last;
    }
    *before = text.substr(from);
    return field;
}

ZrString FieldCode::typed() const
{
    // Handles are written in hexadecimal, the form in which `read` hands them to ZrDbHandle.
    if (code == namesObject)
        return ZrString::format(L"%s %llX", namesObject, object.handle().value());
    return join(*this, [](const FieldCode& field) {
        return field.isLeftBehind() ? field.value : fieldBegin + field.typed() + fieldEnd;
    });
}

ZrString FieldCode::shown(Values values) const
{
    // Line breaks are replaced after asContents, so that the code of the paragraph break isn't
    // treated as letters of the value.
    return values == Values::AsTheyAre ? value
                                       : asContents(value).replaceAll(L"\n", ZrDbMText::paragraphBreak);
}

ZrString FieldCode::filled(Values values) const
{
    return join(*this, [&](const FieldCode& field) { return field.shown(values); });
}

void FieldCode::takeShown(const ZrString& text)
{
    // With code "Area: " and after " m2", the text "Area: 12.5 m2" has 13 letters, 9 of them
    // around the field, so the value is "12.5". With no field or several, `around` is the whole
    // size and nothing is taken.
    const std::size_t around = inside.size() == 1 ? code.size() + inside[0].after.size() : text.size();
    if (around >= text.size())
        return;
    FieldCode now = *this;
    now.inside[0].value = text.substr(code.size(), text.size() - around);
    // Sizes alone prove nothing: filling the copy again shows whether the letters around the field
    // are really the same.
    if (now.filled(Values::WithoutCodes) == text)
        *this = std::move(now);
}

ZrString FieldCode::calculable() const
{
    return join(*this, [](const FieldCode& field) { // the square of -3 is 9
        return std::isnan(field.number)
                   ? field.value
                   : ZrString::format(field.number < 0 ? L"(%.15g)" : L"%.15g", field.number);
    });
}

ZrString FieldCode::typedAfterEdit(const ZrString& edited, Values values) const
{
    const ZrString before = filled(values);
    const std::size_t shorter = std::min(before.size(), edited.size());
    std::size_t first = 0, last = 0; // letters that are the same at both ends
    while (first < shorter && before[first] == edited[first])
        ++first;
    // The two ends mustn't overlap: from "aa" to "aaa" both letters count as the beginning and
    // none as the end.
    while (last < shorter - first && before[before.size() - 1 - last] == edited[edited.size() - 1 - last])
        ++last;

    ZrString typed;
    std::size_t taken = 0, place = code.size();
    for (const FieldCode& field : inside) {
        const std::size_t size = field.shown(values).size();
        // A field stays if it lies wholly within the unchanged beginning or end. From "A 12 m" to
        // "AB 12 m", 1 letter is the same at the beginning and 5 at the end, so the field at 2
        // counts as behind and moves to 3. One that the edit has touched becomes plain letters, as
        // `taken` isn't moved past it.
        const bool isBefore = place + size <= first, isBehind = place >= before.size() - last;
        if (isBefore || isBehind) {
            const std::size_t start = isBefore ? place : place + edited.size() - before.size();
            typed += edited.substr(taken, start - taken) + fieldBegin + field.typed() + fieldEnd;
            taken = start + size;
        }
        place += size + field.after.size();
    }
    return typed + edited.substr(taken);
}

// Reads on behind the same letters, and takes the sizes and font files that stand between them there.
static bool takeLooksOf(ZrString& letters, const wchar_t*& at, const wchar_t* end)
{
    const wchar_t *const begin = at, *own = letters.begin();
    for (;;) {
        // Looks are skipped on both sides before each comparison, also behind the last letter, so
        // those just before a field's value belong to the letters in front of it.
        own = behindLooks(own, letters.end());
        at = behindLooks(at, end);
        if (own == letters.end())
            break;
        if (at == end || *own++ != *at++)
            return false;
    }
    letters = ZrString(begin, static_cast<std::size_t>(at - begin));
    return true;
}

bool FieldCode::takeLooks(const ZrString& written)
{
    // Works on a copy, so that a difference found late leaves this one unchanged.
    FieldCode now = *this;
    const wchar_t *at = written.begin(), *const end = written.end();
    if (!takeLooksOf(now.code, at, end))
        return false;
    for (FieldCode& field : now.inside) {
        const ZrString value = field.shown(Values::WithoutCodes);
        if (std::wcsncmp(at, value, value.size()) != 0)
            return false;
        at += value.size();
        if (!takeLooksOf(field.after, at, end))
            return false;
    }
    if (at != end)
        return false;
    *this = std::move(now);
    return true;
}

const FieldCode* FieldCode::onlyFormula() const
{
    const bool isAll = code.empty() && inside.size() == 1 && inside[0].after.empty();
    return isAll && inside[0].code.starts_with(formulaBegin) ? &inside[0] : nullptr;
}

static bool namesMissing(const FieldCode& field)
{
    return std::ranges::any_of(field.inside, [](const FieldCode& each) {
        return each.code == namesObject ? each.object.isNull() : namesMissing(each);
    });
}

bool FieldCode::isLeftBehind() const
{
    // A field without a value, or with only the sign for no answer, has nothing to go on saying
    // and stays a field.
    return !value.empty() && value != noAnswer && namesMissing(*this);
}

int FieldCode::leftBehind() const
{
    int count = 0;
    // One that is left behind counts once, whatever stands inside it, because `typed` replaces it
    // as a whole by its value.
    for (const FieldCode& field : inside)
        count += field.isLeftBehind() ? 1 : field.leftBehind();
    return count;
}

void FieldCode::tellOf(ZrDbObjectId now, ZrDbObjectId before)
{
    for (FieldCode& each : inside)
        if (each.object == before && !before.isNull())
            each.object = now;
        else
            each.tellOf(now, before);
}

void FieldCode::out(ZrDbDwgFiler& filer) const
{
    // `in` reads in exactly this order.
    filer.writeText(code);
    filer.writeText(after);
    filer.writeText(value);
    filer.writeSoftPointerId(object);
    filer.writeUInt(inside.size());
    for (const FieldCode& field : inside)
        field.out(filer);
}

void FieldCode::in(ZrDbDwgFiler& filer, int depth)
{
    code = filer.readText();
    after = filer.readText();
    value = filer.readText();
    object = filer.readSoftPointerId();
    const std::uint64_t count = filer.readUInt();
    // Checked before anything is allocated, so that a damaged count can't ask for a huge list.
    if (count > mostInside || (count && depth >= deepest))
        return filer.setFilerStatus(Zorv::eUnreadable);
    inside.assign(count, {});
    for (FieldCode& field : inside)
        field.in(filer, depth + 1);
}

static void collectObjects(const FieldCode& field, ZrDbObjectIdArray& objects)
{
    for (const FieldCode& each : field.inside) {
        if (!each.object.isNull() && !objects.contains(each.object))
            objects.append(each.object);
        collectObjects(each, objects);
    }
}

ZrDbObjectIdArray FieldCode::objects() const
{
    ZrDbObjectIdArray objects;
    collectObjects(*this, objects);
    return objects;
}

ZrString fieldsAsTyped(const ZrString& contents)
{
    const ZrString begin = ZrString(fieldBegin) + L"\\\\";
    ZrString all = contents;
    // Only fields are changed, backslashes in the words around them stay doubled. In `%<\\X>%` one
    // of the two is erased and the step goes on behind the other; at `>%` the depth is 0 again and
    // the search goes on from there.
    for (std::size_t at = all.find(begin.c_str()); at < all.size(); at = all.find(begin.c_str(), at)) {
        int depth = 0; // fields may stand in others
        do {
            depth += all.substr(at, 2) == fieldBegin;
            depth -= all.substr(at, 2) == fieldEnd;
            if (all.substr(at, 2) == L"\\\\")
                all.erase(at, 1);
        } while (++at < all.size() && depth > 0);
    }
    return all;
}

} // namespace zr
