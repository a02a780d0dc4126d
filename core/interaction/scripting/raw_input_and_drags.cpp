// Programs that follow the pointer themselves.
#include "application/alerts.h"
#include "application/document_region.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "coordinates/CDig.h"
#include "cursor/ZrCursor.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "documents/closes_later.h"
#include "documents/ZrApDocImpDocument.h"
#include "input/CZrGetUserInput.h"
#include "jigs/TransformDrag.h"
#include "requests/prompts.h"
#include "requests/read_status.h"
#include "requests/request_bits.h"
#include "scripting/message_names.h"
#include "scripting/private/input_requests.h"
#include "scripting/program_drawing.h"
#include "scripting/seen_changes.h"
#include "scripting/selection_sets.h"
#include "selected/SSet.h"
#include "throat/list_errors.h"
#include "variables/system_variables.h"

namespace
{
// As character codes, both of these end a read in zredGrRead as a cancel.
constexpr int cancelKey = 3, forcedCancel = 28;
constexpr int buttonOfTablet = 6, buttonOfPointer = 11, perModifier = 1000;

bool isPoint(int code)
{
    using namespace InputEventCode;
    return code == Pick || code == Sample || code == ReleasePick || code == PaperPick || code == PaperSample;
}

// Buttons with different modifier keys are told apart by their numbers.
void tellButton(int& code, int& number)
{
    using namespace InputEventCode;
    // Each kind of button covers four neighbouring codes, and the distance from the first one goes
    // into the number: PointerButton + 2 with number 1 becomes code 11 with number 2001. Codes
    // outside both ranges pass unchanged.
    for (const auto& [first, told] :
         {std::pair(TabletButton, buttonOfTablet), {PointerButton, buttonOfPointer}})
        if (code >= first && code < first + 4) {
            // The distance has to be taken before the next line replaces the code.
            number += (code - first) * perModifier;
            code = told;
            return;
        }
}

int pointerOf(int kind)
{
    // Kinds other than 1 and 2, zero included, give the crosshair.
    enum { Systems = 1, PickBox = 2 };
    return kind == Systems   ? CursorType::SystemPointer
           : kind == PickBox ? CursorType::PickBox
                             : CursorType::Crosshair;
}

// Boxes at the pointer would take the keys. Their sizes are kept as negative numbers while they are off.
class NoBoxesAtPointer
{
public:
    // A mode of 3 becomes -3 here, and the destructor puts 3 back.
    NoBoxesAtPointer() { set(-std::abs(m_before)); }
    ~NoBoxesAtPointer() { set(m_before); }
    NoBoxesAtPointer(const NoBoxesAtPointer&) = delete;
    NoBoxesAtPointer& operator=(const NoBoxesAtPointer&) = delete;

private:
    void set(int mode) const
    {
        // A mode that was zero or negative at the start is written neither here nor at the end.
        if (m_before > 0)
            setSysVarInt(L"DYNMODE", mode);
    }
    // Initialized before the constructor's body runs, so it holds the mode from before the change.
    const int m_before = getSysVarInt(L"DYNMODE");
};

// Takes the upper three rows; what a program writes into the fourth is not read.
ZrGeMatrix3d matrixOf(const double (&rows)[4][4])
{
    ZrGeMatrix3d matrix;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 4; ++column)
            matrix(row, column) = rows[row][column];
    return matrix;
}
} // namespace

// `code` goes both ways: with OwnPointer it brings the kind of pointer, and at the end it takes
// the event. Neither it nor `value` is written when the answer is anything but Normal.
int zredGrRead(int wants, int* code, resbuf* value)
{
    if (!mayAsk())
        return ListStatus::Rejected;
    if (!code || !value)
        return ListStatus::Error;
    zr::showChanges();
    const NoBoxesAtPointer noBoxes;
    const auto readAllKeys = [](bool on) {
        // The drawing is looked up at each call instead of being captured, because the second call
        // comes after the wait for input.
        if (ZrDocGlobals* const document = GetDocGlobals()) // it may close meanwhile
            document->part<CDig>().readAllKeys(on);
    };
    // The guard switches the keys off again on every way out, also after a cancel.
    const ZrScopeGuard keys([&] { readAllKeys(wants & ReadEvents::AllKeys); }, [&] { readAllKeys(false); });
    CZrGetUserInput input;
    // Must come before the wait, as `*code` is overwritten with the event afterwards.
    if (wants & ReadEvents::OwnPointer)
        input.packet().dragKind = static_cast<short>(pointerOf(*code));
    int number = 0, unused = 0;
    DestroyedDocWatcher drawing;
    // The watch begins before digin, since the drawing can go away while the user is being waited
    // for.
    drawing.setDocToWatch(GetDocGlobals()->document(), true);
    int event = digin(&input.packet(), &number, &unused, wants & ReadEvents::Movements);
    if (drawing.isDestroyed() || event == InputEventCode::Flushed || event == InputEventCode::Modeless)
        return ListStatus::Interrupted;
    if (event == InputEventCode::Character && (number == cancelKey || number == forcedCancel)) {
        if (!(wants & ReadEvents::Quiet))
            say(Message::ReadingCancelled);
        return ListStatus::Error;
    }
    // A place is answered as three reals in the user's coordinate system, everything else as one
    // short number.
    if (isPoint(event)) {
        constexpr int snapped = 1;
        ptrack(&input.packet(), snapped);
        const ZrGePoint3d point = getTentativePointInUcs(&input.packet());
        value->restype = RT3DPOINT;
        std::copy_n(point.data(), 3, value->value.pointValue);
    } else {
        // Changes both code and number, so it must precede storing the number.
        tellButton(event, number);
        value->restype = RTSHORT;
        value->value.shortValue = static_cast<short>(number);
    }
    *code = event;
    return ListStatus::Normal;
}

int zredDragGen(const zds_name* set, const wchar_t* text, int pointer, DragSample sample, double* point)
{
    if (!sample || !point)
        return ListStatus::Error;
    // A second drag is turned down while `dragret` is set.
    if (!mayAsk() || dragret)
        return ListStatus::Rejected;
    // A missing name, an unknown set and an empty one all end in the same error.
    const SSet* const members = set ? findSelectionSet(set) : nullptr;
    if (!members || members->is_empty())
        return failed(ListError::NoSuchSet);
    const PendingRequest pending = beginRequest();
    prompt(text ? ZrString(text) : rcCoreMsg(Message::DragHint));

    // Lives outside the sampler, so a program finds in it what it wrote at the sample before, and
    // the identity at the first.
    double matrix[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
    TransformDrag drag({kDragOther, 0}, [&](ZrGeMatrix3d& place) -> int {
        CZrGetUserInput input(
            static_cast<int>(pending.control | (pending.keywords.empty() ? 0 : InputControl::MatchKeywords)),
            pending.keywords);
        input.packet().dragKind = static_cast<short>(pointerOf(pointer));
        ZrGePoint3d local;
        const int status = input.GetPoint(local.data());
        // Keywords, text and cancels leave the drag with their own status, which is turned into a
        // list answer at the end.
        if (status != UDStatus::Value)
            return status;
        // The caller's array is refilled at each sample, so after the drag it holds the last place
        // sampled.
        cvltu(local.data(), point);
        const int answer = sample(point, matrix);
        if (answer == ListStatus::Normal)
            place = matrixOf(matrix);
        // Normal takes over the matrix, None goes on with the place as it was, and every other
        // answer cancels the drag.
        return answer == ListStatus::Normal || answer == ListStatus::None ? UDStatus::Value
                                                                          : UDStatus::Cancelled;
    });
    const ClosesLater dragNeedsItsDrawing;
    // The drag works on a copy, while the set that the program has named is only read.
    SSet dragged = *members;
    const int status = drag.run(dragged, true);
    // A drag that ends without a change counts as a value given. Text is answered separately
    // below, but listAnswer is still called for it with the keywords.
    const int answer = listAnswer(status == ZrEdJig::Unchanged ? UDStatus::Value : status, pending.keywords);
    return status == UDStatus::Text ? ListStatus::Text : answer;
}
