// How a command asks the user.
//
//     LocalPoint next;
//     const Answer answer = askPoint(Message::AskNextPoint, next, {.from = last});
//     if (answer.is(L"Undo"))
//         return undo();
//     if (!answer.isGiven())
//         return Next::Ends;
//
// The question stands in the folder's .messages file, and its options in the brackets of its text:
//
//     AskNextPoint "Next point or [Close/Undo]: "
//
// There they can be translated; the command names them in English, as scripts do. Values that stand in the
// text come with the message: askText({Message::AskTag, number}, tag). What Enter stands for, `byDefault`,
// takes the place of a % in the text; a text without its end gets it: "Radius" becomes "Radius <5>: ". Escape
// and a drawing that is closed meanwhile are answers that aren't given, so the command ends.
#pragma once

#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "application/messages.h"
#include "database/local_points.h"
#include "database/symbol_search.h"
#include "geometry/matrices.h"
#include "input/refusals.h"
#include "jigs/ShownLength.h"

class Reading;
class ZrCmColor;
class ZrDbEntity;
struct EntityPick;

class Question
{
public:
    Question(unsigned message);
    template <class... Values>
    Question(unsigned message, const Values&... values)
        : m_text(ZrString::format(rcCoreMsg(message), values...)), m_options(rcCoreOptions(message))
    {
    }
    // Of a text that the command puts together; options as requests carry them, "Close Undo _ Close Undo".
    Question(const ZrString& text, const ZrString& options) : m_text(text), m_options(options) {}

    const ZrString& text() const { return m_text; }
    const ZrString& options() const { return m_options; }
    bool isOpen() const { return m_isOpen; } // what Enter stands for is still to be filled in

private:
    ZrString m_text, m_options;
    bool m_isOpen = false;
};

class Answer
{
public:
    Answer(int status, const ZrString& options) : m_status(status), m_options(options) {}
    static Answer given();
    static Answer nothing();
    static Answer cancelled();

    bool isGiven() const; // what was asked for; also by Enter, when that stands for a value
    bool is(const wchar_t* option) const;
    bool isOption() const { return m_status > 0; }
    bool isNothing() const; // Enter alone
    bool isText() const;    // another one, where the question takes any
    bool isCancelled() const { return !isGiven() && !isOption() && !isNothing() && !isText(); }

    int place() const { return m_status; } // of an option, from 1

    // For tables: which of these it is, from 0; -1: none.
    int placeIn(std::span<const wchar_t* const> options) const;
    // The row whose `option`, or first member, it is. Null: none.
    template <class Row, std::size_t count> const Row* rowIn(const Row (&rows)[count]) const
    {
        for (const Row& row : rows)
            if constexpr (requires { row.option; }) {
                if (is(row.option))
                    return &row;
            } else if (is(row.first)) {
                return &row;
            }
        return nullptr;
    }

private:
    int m_status; // UDStatus, or the option's place
    ZrString m_options;
};

// What would come of the answer, as it is while the pointer moves: the value that was handed over changes
// with it. Null: nothing.
using CurveMaker = std::function<std::unique_ptr<ZrDbEntity>()>;
// Where a preview lies by now, that is made once and follows. World; nothing: it isn't shown.
using PreviewMover = std::function<std::optional<ZrGeMatrix3d>()>;

// Points.

// Of the sizes that are shown and can be typed beside the band.
enum class PointSizes {
    All,
    Angle,          // only the direction counts
    SidesToCorner,  // of a rectangle
    SidesFromCentre // of one round the first point
};
// How high a point lies that neither snaps to anything nor is typed with a height.
enum class ClickedHeight {
    OfClick,     // in the plane that the user draws in
    OfFromIfFree // it belongs to what stands at `from`
};
struct PointWishes {
    std::optional<LocalPoint> from = {}; // a band leads from there, and ortho holds
    CurveMaker preview = {};
    PreviewMover moved = {};
    PointSizes sizes = PointSizes::All;
    ClickedHeight height = ClickedHeight::OfClick;
    bool looksLikeLine = false; // the band, with the colour and linetype of a new line
    bool layPlane = false; // over a face the user's system lies down on it: for the first point of a command
    bool isElsewhere = false;  // than `from`, as seen in the plane; else the user is asked again
    bool leavesPlane = true;   // tracking leads up and down, too: not to what is flat
    bool mayGoBelow = false;   // the face that the user draws on: to corners that lie behind it, too
    bool onlyMeasures = false; // nothing is drawn there: the band is dashed, and no limits hold
    bool isNeeded = false;     // Enter alone is no answer
    unsigned* how = nullptr;   // it was given, also a previewed one: InputResult
};
Answer askPoint(const Question& question, LocalPoint& point, const PointWishes& wishes = {});

std::optional<ZrGeVector3d> askDirectionByPoints(); // from one to another, in the world. None: cancelled

// Two corners, in display coordinates.
struct WindowWishes {
    std::optional<Question> question = {}; // for the first one; else the usual words
    bool hasFirst = false;                 // the last point is one
    bool isNeeded = true;
    bool snaps = true;     // to objects, also where the user hasn't asked for it
    bool replaces = false; // the window that is handed over: what lies outside of it is in shade meanwhile
};
Answer askWindow(ZrGePoint2d& lowerLeft, ZrGePoint2d& upperRight, const WindowWishes& wishes = {});

// Two opposite ones of a rectangle that lies along the user's axes.
Answer askCorners(LocalPoint& from, LocalPoint& to);
// One after another, until Enter; edges don't cross. Nothing: there were too few.
Answer askPolygon(std::vector<LocalPoint>& corners);

// Lengths and angles: typed, or shown with the pointer.

// Where the length stands, when the pointer is at a point.
using LengthSpan = std::function<ShownLength(const ZrGePoint3d& point)>;
// "2x" is a multiple of what the command says, "2xp" on paper.
enum class LengthUnit { Drawing, Times, TimesOnPaper };
// Between two places that show it, of which one may lie higher.
enum class LengthLies {
    AsSeen,  // level where they are clicked from straight above, else from one to the other
    InPlane, // as the flat curve does that comes of it
    InSpace  // as curves may that rise
};
struct DistanceWishes {
    std::optional<double> byDefault = {}; // what Enter stands for
    bool notZero = false;
    bool notNegative = false;
    std::optional<LocalPoint> from = {}; // else two points show it
    CurveMaker preview = {};
    PreviewMover moved = {};
    LengthSpan span = {};
    LocalVector* way = nullptr; // in which it was shown; null vector: typed
    LengthUnit* unit = nullptr; // of what was typed; without it multiples are refused
    LengthLies lies = LengthLies::AsSeen;
    bool leavesPlane = true; // tracking leads up and down, too
    bool showsSize = true;   // beside the band, where it can be typed
    bool isNeeded = false;
    bool isFactor = false; // it is no length: "1/25.4" counts whatever units the drawing shows
};
Answer askDistance(const Question& question, double& distance, const DistanceWishes& wishes = {});
bool readFactor(const ZrString& typed, double& factor, LengthUnit& unit); // false: it is none

enum class AngleKind {
    Included,  // between two directions: as it is typed
    Direction, // in the plane, from the X axis of flat objects; typed ones count from the drawing's base
               // angle
    Turn,      // of something; drawn ones count from the base angle
    Slope      // out of a plane, or along an arc: the same wherever bearings begin and whichever way they go
};
struct AngleWishes {
    AngleKind kind = AngleKind::Included;
    std::optional<double> byDefault = {};
    bool notZero = false;
    bool notNegative = false;
    std::optional<LocalPoint> from = {};
    CurveMaker preview = {};
    PreviewMover moved = {};
    bool showsSize = true;
    bool isNeeded = false;
    unsigned* how = nullptr; // it was given: InputResult::Typed, or else by two points
};
Answer askAngle(const Question& question, double& angle, const AngleWishes& wishes = {}); // radians
// Local directions count from the X axis of flat objects, the user's from his own.
double asUserCounts(double localDirection);
double localDirection(double asUserCounts);

// Numbers.

struct NumberWishes {
    std::optional<double> byDefault = {};
    bool notZero = false;
    bool notNegative = false;
    bool isNeeded = false;
};
Answer askNumber(const Question& question, double& number, const NumberWishes& wishes = {});

struct IntegerWishes {
    std::optional<int> byDefault = {};
    int least = std::numeric_limits<int>::min();
    int most = std::numeric_limits<int>::max();
    unsigned expected = 0; // a message that says what would fit; 0: the limits do
    bool isNeeded = false;
};
Answer askInteger(const Question& question, int& number, const IntegerWishes& wishes = {});

// Words.

struct WordWishes {
    const wchar_t* byDefault = nullptr; // the option that Enter stands for
    ZrString* text = nullptr;           // any other one is an answer, too
    bool isNeeded = false;
};
Answer askWord(const Question& question, const WordWishes& wishes = {}); // one of the options
Answer askYesNo(const Question& question, bool byDefault);               // is(L"Yes"), is(L"No")

enum class TextKind {
    Line,
    Word, // ends at a blank
    Name  // of something in the drawing: a script's ends at a blank, if no quotes stand around it
};
struct TextWishes {
    std::optional<ZrString> byDefault = {};
    TextKind kind = TextKind::Line;
    std::function<void()> list = {};                               // for "?"; then the question comes again
    std::function<FailureText(const ZrString& text)> refusal = {}; // says why it won't do, or nothing
};
Answer askText(const Question& question, ZrString& text, const TextWishes& wishes = {});

// A line, or one of the options.
Answer askTextOrOption(const Question& question, ZrString& text, const TextWishes& wishes = {});

// What has a name or a number.

struct RecordWishes {
    ZrDbObjectId byDefault = {};
    unsigned wanted = 0;                   // SymbolWanted; 0: one that is there
    ZrString* name = nullptr;              // as it was given
    const ZrDbDatabase* drawing = nullptr; // null: the current one
    bool isNeeded = false;
};
// A layer, a block, a style of a drawing.
Answer askRecord(const Question& question, SymUtil::symEnumType kind, ZrDbObjectId& record,
                 const RecordWishes& wishes = {});
Answer askMaterialName(const Question& question, ZrString& name, ZrDbObjectId& material);

struct ColourWishes {
    bool takesLogical = true;   // by layer, by block
    bool takesNegative = false; // numbers below zero, for layers that are to be off
    bool varies = false;        // what is to be coloured has several now
};
// Enter keeps the colour; one that is none isn't offered.
Answer askColour(const Question& question, ZrCmColor& colour, const ColourWishes& wishes = {});

// Of which it matters where they are picked.
namespace ObjectKind
{
bool multiline(ZrDbObjectId object);
bool hatch(ZrDbObjectId object);
bool any(ZrDbObjectId object);
bool chain(ZrDbObjectId object); // a curve of several lines or arcs
} // namespace ObjectKind

// One object, with a click. Where nothing lies the pick's entity is null.
struct ObjectWishes {
    int flags = 0;                                     // SelectionFlag
    bool isChanged = true;                             // so it has to be one that can be
    bool (*needsPlace)(ZrDbObjectId object) = nullptr; // such a one isn't taken by its name, as by L or !a
};
Answer askObject(const Question& question, EntityPick& pick, const ObjectWishes& wishes = {});

// What only one command asks: `read` takes the answer from the input, once or with each movement.
struct ReadingWishes {
    unsigned control = 0;  // InputControl, beside that for options and Enter
    unsigned extended = 0; // InputExtended
    CurveMaker preview = {};
    PreviewMover moved = {};
    ZrString* text = nullptr; // any text is an answer, too
    bool isNeeded = false;
};
Answer askByReading(const Question& question, const std::function<void(Reading& input)>& read,
                    const ReadingWishes& wishes = {});
