// Words with spaces between them: the name and the version, then for each object its kind and its tables,
// then an end, without which the text was cut off. Lists begin with their length.
#include <algorithm>
#include <charconv>
#include <optional>
#include <set>

#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "modeler/region.h"
#include "modeler/shape/fields.h"
#include "modeler/shape_text.h"
#include "modeler/surface.h"

namespace zr
{
namespace
{

// Programs that know no colours there refuse texts with some.
constexpr std::string_view plainHeading = "zorv-shapes 1", headingWithColours = "zorv-shapes 2",
                           ending = "end";

// Ties a word of the text to a class, for both directions: fits finds the word when writing,
// create makes the object when reading.
struct Kind {
    std::string_view word;
    bool (*fits)(const ZrDbShapedEntity& object);
    std::unique_ptr<ZrDbShapedEntity> (*create)();
};
// Lambdas that capture nothing become plain function pointers, which lets the table of kinds be
// constexpr.
template <class Object> constexpr Kind kindOf(std::string_view word)
{
    return {word, [](const ZrDbShapedEntity& object) { return Object::cast(&object) != nullptr; },
            []() -> std::unique_ptr<ZrDbShapedEntity> { return std::make_unique<Object>(); }};
}
constexpr Kind kinds[] = {kindOf<ZrDb3dSolid>("solid"), kindOf<ZrDbSurface>("surface"),
                          kindOf<ZrDbRegion>("region")};

// Has the same number and list as TextIn, so that one template such as lookFields describes the
// fields for writing and reading alike and the two can't drift apart.
class TextOut
{
public:
    explicit TextOut(std::string& text) : m_text(text) {}

    template <class T> void number(const T& value)
    {
        // Enough for the longest of both: a double takes at most 24 characters, an int 11.
        char digits[32];
        // Whatever is no double goes out as an int, so a bool becomes 0 or 1 and an enum its
        // number.
        const auto end = [&] {
            if constexpr (std::is_same_v<T, double>)
                return std::to_chars(digits, std::end(digits), value).ptr; // reads back as the same number
            else
                return std::to_chars(digits, std::end(digits), static_cast<int>(value)).ptr;
        }();
        m_text.append(digits, end);
        m_text += ' ';
    }
    void number(const ZrGePoint3d& value)
    {
        for (int axis = 0; axis < 3; ++axis)
            number(value[axis]);
    }
    // Only items of the outermost list begin a new line. The lists {1, 2} and {3} within one give
    // "2", then "2 1 2", then "1 3", each on its own line.
    template <class T, class Each> void list(const std::vector<T>& values, const Each& each)
    {
        ++m_depth;
        number(static_cast<int>(values.size()));
        for (const T& value : values) {
            if (m_depth == 1)
                m_text += '\n';
            each(value);
        }
        if (--m_depth == 0)
            m_text += '\n';
    }

private:
    std::string& m_text;
    int m_depth = 0;
};

// After the first failure it stays failed and numbers take no more words, so callers can read a
// whole object and ask isFine once. It only views the text, which must outlive it.
class TextIn
{
public:
    explicit TextIn(std::string_view text) : m_text(text) {}

    std::string_view word()
    {
        constexpr std::string_view spaces = " \t\r\n";
        // With nothing but spaces left the search finds no position, and the minimum turns that
        // into the end of the text. The word is then empty.
        const std::size_t start = std::min(m_text.find_first_not_of(spaces), m_text.size());
        // Counts only the breaks before the word, so line() is the line of the word read last.
        m_line += static_cast<int>(std::ranges::count(m_text.substr(0, start), '\n'));
        m_text.remove_prefix(start);
        const std::string_view found = m_text.substr(0, m_text.find_first_of(spaces));
        m_text.remove_prefix(found.size());
        return found;
    }
    bool isFine() const { return m_isFine; }
    int line() const { return m_line; }

    template <class T> void number(T& value)
    {
        if constexpr (std::is_same_v<T, double>) {
            read(value);
            m_isFine = m_isFine && isSane(value);
        } else {
            // The highest number that the type may take; only int may be negative. For a bool, 2
            // is a failure, and so is 256 for a type that is none of those named.
            constexpr int highest = std::is_same_v<T, bool>         ? 1
                                    : std::is_same_v<T, Form::Kind> ? Form::Revolved
                                    : std::is_same_v<T, int>        ? INT32_MAX
                                                                    : UINT8_MAX;
            int whole = 0;
            read(whole);
            m_isFine = m_isFine && whole <= highest && (std::is_same_v<T, int> || whole >= 0);
            // A failed number leaves the type's default, never a value out of range.
            value = m_isFine ? static_cast<T>(whole) : T();
        }
    }
    void number(ZrGePoint3d& value)
    {
        for (int axis = 0; axis < 3; ++axis)
            number(value[axis]);
    }
    // Grows with what is really there, whatever the length claims.
    template <class T, class Each> void list(std::vector<T>& values, const Each& each)
    {
        int size = 0;
        number(size);
        m_isFine = m_isFine && size >= 0;
        // Stops at the first item that can't be read: if a list claims a million and has three,
        // the fourth ends it.
        for (int i = 0; i < size && m_isFine; ++i)
            each(values.emplace_back());
    }

private:
    template <class T> void read(T& value)
    {
        // Once failed, no word is taken any more, so line() keeps pointing to the place of the
        // failure.
        const std::string_view digits = m_isFine ? word() : std::string_view();
        const char* const end = digits.data() + digits.size();
        const auto result = std::from_chars(digits.data(), end, value);
        // The whole word must be a number: "12x" fails since reading stops at the x, and an empty
        // word fails too.
        m_isFine = m_isFine && result.ec == std::errc() && result.ptr == end;
    }

    std::string_view m_text;
    int m_line = 1;
    bool m_isFine = true;
};

// Serves both directions: numbers pass through local variables, which TextOut writes and TextIn
// overwrites.
template <class F, class Looks> void lookFields(F& f, Looks& looks)
{
    f.list(looks, [&](auto& look) {
        int kind = look.kind, colour = static_cast<int>(look.colour.getRGBM());
        f.number(kind);
        f.number(look.number);
        f.number(colour);
        // Looks are const when writing, and then there is nothing to store back.
        if constexpr (!std::is_const_v<Looks>) {
            // Any number but that of Edge counts as Face, so no unknown kind gets in.
            look.kind = kind == PartLook::Edge ? PartLook::Edge : PartLook::Face;
            look.colour.setRGBM(static_cast<std::uint32_t>(colour));
        }
    });
}

// Numbers count from 0: with 12 edges, 0 to 11 are fine.
bool areOf(const Shape& shape, const PartLooks& looks)
{
    return std::ranges::all_of(looks, [&](const PartLook& look) {
        const std::size_t parts =
            look.kind == PartLook::Edge ? shape.tables().edges.size() : shape.tables().faces.size();
        return look.number >= 0 && static_cast<std::size_t>(look.number) < parts;
    });
}

// The kernel builds the body and writes new tables: what is drawn is then what is there, whatever the text
// said.
SharedShape bodyOf(ShapeTables tables)
{
    ShapeKernel* const kernel = shapeKernel();
    // The tables must be tested before a shape is made of them, as they come straight from the
    // text.
    if (!kernel || !isSound(tables))
        return nullptr;
    return kernel->transformed(std::make_shared<Shape>(std::move(tables)), ZrGeMatrix3d()).shape;
}

// Only regions have to be flat; other kinds pass untested.
bool isFlat(const ZrDbShapedEntity& object)
{
    ZrGeVector3d normal;
    const ZrDbRegion* const region = ZrDbRegion::cast(&object);
    return !region || region->getNormal(normal) == Zorv::eOk;
}

} // namespace

std::string shapesAsText(const std::vector<const ZrDbShapedEntity*>& objects)
{
    // One object with colours changes the heading for the whole text. Each object then gets a list
    // of looks, even an empty one, for the reader expects it after each.
    const bool hasColours = std::ranges::any_of(
        objects, [](const ZrDbShapedEntity* object) { return !object->partLooks().empty(); });
    std::string text = std::string(hasColours ? headingWithColours : plainHeading) + '\n';
    for (const ZrDbShapedEntity* const object : objects) {
        const auto* const kind = std::ranges::find_if(kinds, [&](const Kind& k) { return k.fits(*object); });
        if (kind == std::end(kinds) || object->isNull())
            continue;
        text += std::string(kind->word) + '\n';
        TextOut out(text);
        fields(out, object->shape()->tables());
        if (hasColours)
            lookFields(out, object->partLooks());
        text += '\n';
    }
    return text + std::string(ending) + '\n';
}

std::string shapesAsExchangeText(const std::vector<const ZrDbShapedEntity*>& objects, double unit,
                                 std::string_view coloursAsIn)
{
    std::vector<DressedShape> bodies;
    for (const ZrDbShapedEntity* const object : objects)
        if (!object->isNull())
            bodies.push_back({object->shape(), object->partLooks()});
    ShapeKernel* const kernel = shapeKernel();
    // Without a kernel the text is empty.
    return kernel ? kernel->asExchangeText(bodies, unit, coloursAsIn) : std::string();
}

// Flat, and in pieces that touch nowhere if there are several.
static bool isArea(const ShapeTables& tables)
{
    // The first three numbers of a plane are a point on it, the next three its normal. A face of
    // any other form gives nothing, and then the shape is no area.
    const auto planeOf = [&](const ShapeTables::Face& face) -> std::optional<ZrGePlane> {
        const Form& form = tables.surfaces[static_cast<std::size_t>(face.surface)];
        const std::vector<double>& n = form.numbers;
        return form.kind == Form::Plane ? std::optional(ZrGePlane({n[0], n[1], n[2]}, {n[3], n[4], n[5]}))
                                        : std::nullopt;
    };
    const auto first = tables.faces.empty() ? std::nullopt : planeOf(tables.faces.front());
    // Shared by all the faces: an edge that is already in the set was used before, so two faces
    // touch there or one meets itself.
    std::set<int> edges;
    return first && std::ranges::all_of(tables.faces, [&](const ShapeTables::Face& face) {
               const auto plane = planeOf(face);
               const bool touches = std::ranges::any_of(face.loops, [&](const auto& loop) {
                   return std::ranges::any_of(
                       loop, [&](const auto& use) { return !edges.insert(use.edge).second; });
               });
               return plane && plane->isCoplanarTo(*first) && !touches;
           });
}

// The kind of object that has such a shape.
static std::unique_ptr<ZrDbShapedEntity> objectOf(const DressedShape& body)
{
    // Solids are asked first, then flat areas; whatever is neither becomes a surface.
    const SharedShape& shape = body.shape;
    std::unique_ptr<ZrDbShapedEntity> object;
    if (shape->isSolid())
        object = std::make_unique<ZrDb3dSolid>();
    else if (isArea(shape->tables()))
        object = std::make_unique<ZrDbRegion>();
    else
        object = std::make_unique<ZrDbSurface>();
    if (object->setShape(shape) != Zorv::eOk)
        return nullptr;
    // A region goes without the looks that came with the body.
    if (!ZrDbRegion::cast(object.get()))
        object->setPartLooks(body.looks);
    return object;
}

// Bodies that no object accepts are left out, while the others still arrive. The fault is cast by
// its number, so both enums must keep the same order.
static ShapesOfText ofOtherModelers(std::string_view text)
{
    ShapeKernel* const kernel = shapeKernel();
    const ExchangedBodies bodies = kernel ? kernel->ofExchangeText(text) : ExchangedBodies();
    ShapesOfText all{static_cast<ShapesOfText::Fault>(bodies.fault), bodies.line, {}, bodies.unit};
    for (const auto& [shape, coloured] : bodies.bodies)
        if (std::unique_ptr<ZrDbShapedEntity> object = objectOf(dressedAs(shape, {coloured})))
            all.objects.push_back(std::move(object));
    return all;
}

ShapesOfText shapesFromText(std::string_view text)
{
    // Anything that doesn't begin like our own text is left to the kernel.
    if (!text.starts_with("zorv"))
        return ofOtherModelers(text);
    // Both headings are equally long, so one length serves for both. A line break must follow at
    // once: "zorv-shapes 10" begins like version 1 but is another format.
    const bool hasColours = text.starts_with(headingWithColours);
    if ((!hasColours && !text.starts_with(plainHeading)) ||
        text.substr(plainHeading.size()).find_first_of("\r\n") != 0)
        return {ShapesOfText::OtherFormat, 1, {}};
    TextIn in(text);
    // Skips the name and the version, which were tested above.
    in.word();
    in.word();
    ShapesOfText all;
    // If the end is missing, the word is at last empty, fits no kind and the text counts as
    // damaged.
    for (std::string_view word = in.word(); word != ending; word = in.word()) {
        const auto* const kind = std::ranges::find(kinds, word, &Kind::word);
        ShapeTables tables;
        if (kind != std::end(kinds))
            fields(in, tables);
        PartLooks looks;
        if (hasColours)
            lookFields(in, looks);
        if (kind == std::end(kinds) || !in.isFine())
            return {ShapesOfText::Damaged, in.line(), {}};
        std::unique_ptr<ZrDbShapedEntity> object = kind->create();
        const SharedShape shape = bodyOf(std::move(tables));
        // The shape must be set before isFlat can ask the object. Looks are measured against the
        // rebuilt shape, not the tables in the text. One failure drops the objects read before it
        // as well.
        if (!shape || object->setShape(shape) != Zorv::eOk || !isFlat(*object) || !areOf(*shape, looks))
            return {ShapesOfText::NoBody, in.line(), {}};
        object->setPartLooks(looks);
        all.objects.push_back(std::move(object));
    }
    // Nothing but spaces may follow the end.
    if (!in.word().empty())
        return {ShapesOfText::Damaged, in.line(), {}};
    return all;
}

} // namespace zr
