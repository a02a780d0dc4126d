/*
 * Carries a request for a point from the first prompt to the final status. The overloads lead to
 * one GetPoint() that counts the nesting, builds a PointRequest on the level of that depth, and
 * hands out coordinates only with UDStatus::Value. There run() tells the listeners, then loops
 * through read(), modify(), accept() and status() while the result is Invalid. finish() puts back
 * the packet's settings and stores the result bits and expression, which setDefaults() fetches
 * again during a drag. When the document changes or goes away, run() leaves without finish(), and
 * the notifier's destructor closes the notice where it still can.
 */
#include "input/private/PointRequest.h"

#include "application/document_region.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "cursor/SnapMarker.h"
#include "cursor/ZrCursor.h"
#include "database/local_points.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "dragging/ZrDynamicDimManager.h"
#include "dynamicinput/CZrDynInput.h"
#include "input/InputState.h"
#include "input/message_names.h"
#include "requests/DocumentInput.h"
#include "requests/InputRequestRecord.h"
#include "requests/last_point.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "requests/ZrEdJig.h"
#include "runtime/resbuf.h"
#include "snapping/DizuDive.h"
#include "snapping/SnapCycle.h"
#include "snapping/TrackingPoints.h"
#include "throat/CCmdThroat.h"
#include "throat/CommandStack.h"
#include "variables/system_variables.h"
#include "viewports/command_plane.h"

namespace
{

// calldepth serves as index into the levels of the input data, so the deepest one is one less than
// their number.
constexpr int deepestRequest = CZrUserInputDocumentData::Levels - 1;

// Requests inside requests: a transparent command may ask while another command waits for its point.
class NestingLevel
{
public:
    explicit NestingLevel(const CCmdThroat* throat) : m_throat(throat) { ++calldepth; }
    ~NestingLevel()
    {
        if (GetActiveCmdThroat() == m_throat) // else another document's count stands there by now
            --calldepth;
    }
    // A copy would count down a second time for a single count up.
    NestingLevel(const NestingLevel&) = delete;
    NestingLevel& operator=(const NestingLevel&) = delete;

    // Asked after the constructor has counted, so a refused request is counted too and its
    // destructor takes that back.
    bool isTooDeep() const { return calldepth > deepestRequest; }

private:
    const CCmdThroat* const m_throat;
};

} // namespace

GetPointNotifier::~GetPointNotifier()
{
    // Reached with an open notice when run() returned early. The document is checked for being
    // valid before the input manager is used, since it may have been closed during the wait.
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (m_open && documents && documents->isValidDocument(m_document) && documentInput())
        end(Zorv::eCancel, inWorld(lastPoint()), nullptr);
}

void GetPointNotifier::begin(const ZrGePoint3d* base, const wchar_t* text, int bits, const wchar_t* keywords)
{
    ZrEdImpInputPointManager* manager = currentInputPointManager();
    if (!manager)
        return;
    // Counted only once a manager is found, so that a beginning nobody heard of doesn't get an
    // end.
    ++m_open;
    m_document = manager->document();
    manager->sendNotification(&ZrEdInputContextReactor::beginGetPoint, base, text, bits, keywords);
}

void GetPointNotifier::end(Zorv::PromptStatus status, const ZrGePoint3d& point, const wchar_t* keyword)
{
    ZrEdImpInputPointManager* manager = currentInputPointManager();
    if (!m_open || !manager)
        return;
    // Counted down before the listeners are told, so the destructor won't send a second end.
    --m_open;
    manager->sendNotification(&ZrEdInputContextReactor::endGetPoint, status, point, keyword);
}

int CZrGetUserInput::GetPoint(double* point)
{
    const int status = GetPoint(&m_packet, point);
    if (status == UDStatus::Value)
        beginPlaneAt(point);
    return status;
}

int CZrGetUserInput::GetPoint(double* x, double* y, double* z)
{
    double point[3] = {*x, *y, z ? *z : 0};
    const int status = GetPoint(point);
    if (status == UDStatus::Value) {
        *x = point[0];
        *y = point[1];
        // The third coordinate goes in as a starting value whenever there is one, but comes back
        // only from a request in space.
        if (z && m_packet.controlBits & InputControl::ThreeDimensionalPoint)
            *z = point[2];
    }
    return status;
}

int CZrGetUserInput::GetPoint(upacket* packet, double* x, double* y, double* z)
{
    const bool is3d = packet->controlBits & InputControl::ThreeDimensionalPoint;
    // Here z is read without a test for null, so it may be null only for a request in the plane.
    double point[3] = {*x, *y, is3d ? *z : 0};
    const int status = GetPoint(packet, point);
    if (status == UDStatus::Value) {
        *x = point[0];
        *y = point[1];
        if (is3d)
            *z = point[2];
    }
    return status;
}

int CZrGetUserInput::GetPoint(upacket* packet, double* point)
{
    CCmdThroat* throat = GetActiveCmdThroat();
    DocumentInput* document = documentInput();
    // Without a throat, input data or a request record nobody can be asked, and the point passed
    // in stands as the answer.
    if (!throat || !document || !m_pRequestRecord)
        return UDStatus::Value;
    const NestingLevel level(throat);
    if (level.isTooDeep()) {
        prompt(wordsOf(Message::RequestsTooDeep, CommandStack::MostNested));
        return UDStatus::Cancelled;
    }
    ZrGePoint3d answer(point[0], point[1], point[2]);
    AskedInTile asked;
    const int status = PointRequest(*this, *packet, *throat, *document, calldepth).run(answer);
    if (status == UDStatus::Value) {
        // The second argument is true only for a final answer, neither for a drag nor for a sample
        // of the pointer's motion.
        asked.end(answer.data(), !dragret && !(packet->resultBits & InputResult::MotionSample));
        std::copy_n(answer.data(), 3, point);
    }
    return status;
}

int CZrGetUserInput::GetPointApplyOrtho(double* point)
{
    return GetPointApplyOrtho(&m_packet, point);
}

int CZrGetUserInput::GetPointApplyOrtho(double* x, double* y, double* z)
{
    return GetPointApplyOrtho(&m_packet, x, y, z);
}

int CZrGetUserInput::GetPointApplyOrtho(upacket* packet, double* x, double* y, double* z)
{
    double point[3] = {*x, *y, z ? *z : 0};
    const int status = GetPointApplyOrtho(packet, point);
    if (status == UDStatus::Value) {
        *x = point[0];
        *y = point[1];
        if (z && (packet->controlBits & InputControl::ThreeDimensionalPoint))
            *z = point[2];
    }
    return status;
}

int CZrGetUserInput::GetPointApplyOrtho(upacket* packet, double* point)
{
    constexpr short line = 2;
    const unsigned control = packet->controlBits;
    // A caller that already asked for a band keeps its own kind; otherwise a line is drawn from
    // the last point.
    if (!(control & InputControl::RubberBand)) {
        packet->controlBits |= InputControl::RubberBand;
        packet->dragKind = line;
    }
    packet->controlBits |= InputControl::ApplyOrtho;
    const bool atElevation = control & InputControl::AtUcsElevation;
    // Must be paired with elevunfake() below whatever the status is. That call tests the same
    // saved bit, because the packet's own bits may change during the request.
    if (atElevation)
        elevfake(lastInputPoint().z);
    const int status = GetPoint(packet, point);
    if (atElevation)
        elevunfake();
    packet->controlBits = control;
    return status;
}

// The level must lie within the bounds already, which GetPoint() checks beforehand. The control
// bits and drag kind are noted before setDefaults() alters them, for finish() to put back.
PointRequest::PointRequest(CZrGetUserInput& input, upacket& packet, CCmdThroat& throat,
                           DocumentInput& document, int level)
    : m_input(input), m_packet(packet), m_throat(throat), m_data(throat.inputData()), m_document(document),
      m_level(m_data.levels[level]), m_controlBefore(packet.controlBits), m_kindBefore(packet.dragKind)
{
}

// In a preview the point is only looked at: accept() then neither marks coordinates as given nor
// changes the last point.
bool PointRequest::isPreview() const
{
    return dragret || endedWithTab();
}
bool PointRequest::endedWithTab() const
{
    return m_document.end == InputEnd::Tab;
}

int PointRequest::run(ZrGePoint3d& point)
{
    constexpr short line = 2;
    // Goes before the bits are copied for the notice, since it adds to them.
    setDefaults();
    const CalledFromMainCmdLoopSetter notFromLoop(0);
    const auto bits = static_cast<int>(m_packet.controlBits);
    ZrEdImpInputPointManager& manager = *currentInputPointManager();
    {
        const RSGBitsFromUDBits scope(bits);
        const ZrGePoint3d base = inWorld(lastPoint());
        const bool hasBase = has(InputControl::RubberBand) && m_packet.dragKind == line;
        const bool hasKeywords = has(InputControl::MatchKeywords) && !m_packet.keywordList.empty();
        m_notifier.begin(hasBase ? &base : nullptr, manager.promptString(), getRSGBitsFromUDBits(bits),
                         hasKeywords ? m_packet.keywordList.c_str() : nullptr);
    }
    m_throat.requestRecord().stringRead = true;

    // Set up before the first wait, because the document can be destroyed while read() waits and
    // the members may not be used after that.
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(m_throat.GetZrDocument(), true);
    int result = UDStatus::Invalid;
    while (result == UDStatus::Invalid) {
        osnpoint.flags = 0;
        const bool isPoint = read();
        if (watcher.isDestroyed() || GetActiveCmdThroat() != &m_throat)
            return UDStatus::Cancelled; // no point was given, and nobody is left to ask
        // A size typed into a dynamic dimension ends the request by itself, before the item could
        // be taken for a point.
        if (const int typed = statusOfTypedSize()) {
            result = typed;
            break;
        }
        // A point goes straight to accept(). Other text gets a chance in modify(), which may still
        // lead to a point. If accept() refuses, status() isn't called, so coordinates collected by
        // a filter survive into the next round.
        if (isPoint || (nvalid && !cancel() && modify()))
            result = accept() ? status() : static_cast<int>(UDStatus::Invalid);
        else
            result = status();
        m_document.outsideLimits = false;
        if (result == UDStatus::Invalid && !cancel())
            continue;
    }
    // Has to happen before finish(), which makes the boxes forget what they hold.
    if (result == UDStatus::Value && takeHeldAnswer())
        result = UDStatus::Text;
    return finish(result, point);
}

int statusOfTypedSize()
{
    // After a cancel, sizes aren't looked at. 0 means that no size was typed, and run() goes on
    // with the item.
    const ZrDynamicDimManager* const sizes = cancel() ? nullptr : curDynDimMgr();
    switch (sizes ? sizes->inputStatus() : DimInputStatus::None) {
    case DimInputStatus::Accepted: return UDStatus::DynamicDimension;
    case DimInputStatus::Editing: return ZrEdJig::TypedSize;
    default: return 0;
    }
}

void PointRequest::setDefaults()
{
    if (!has(InputControl::CustomError | InputControl::ShowError)) {
        m_packet.controlBits |= InputControl::ShowError;
        // The number combines two cases: 1 in space, 2 in the plane, and 2 more with keywords, so
        // a request in the plane with keywords gets 4.
        m_packet.errorMessage = 1 + (has(InputControl::MatchKeywords) ? 2 : 0) + (is3d() ? 0 : 1);
    }
    ud_xset(&m_packet, InputExtended::PointRequest);
    m_packet.controlBits |= InputControl::PickIsInput | InputControl::Field;
    // During a drag each sample is a request of its own. It goes on with the stored state and must
    // leave before the level is cleared, or the coordinates given so far would be lost.
    if (dragret) {
        m_packet.resultBits = m_level.savedResultBits;
        m_packet.pointExpr = m_level.savedPointExpr;
        return;
    }
    // Clears the whole level, so everything set on it, the filter word included, has to follow.
    m_level = {};
    m_level.isTakenApart = m_packet.extendedBits & InputExtended::KeepSnapState; // as askFor() wants it
    m_packet.resultBits = 0;
    m_packet.pointExpr = nullptr;
    forgetFilter();
    // A question that askFor() puts in the middle of another request carries this bit. Resetting
    // here would take the snaps and tracking points away from the outer request.
    if (!(m_packet.extendedBits & InputExtended::KeepSnapState)) {
        DizuDive& snaps = GetDocGlobals()->part<DizuDive>();
        snaps.ResetAsnap();
        currentTrackingPoints()->reset();
        snaps.SetAllowZAngle(!(m_packet.extendedBits & InputExtended::NoZAngles));
    }
}

// The answer of the return-status check, once the application has agreed to a point.
int PointRequest::status()
{
    const int result = m_input.GetReturnStatus(&m_packet, nullptr);
    // Invalid keeps the loop in run() going, so the request waits on for a real answer.
    if (result == UDStatus::Value && (endedWithTab() || m_packet.resultBits & InputResult::MotionSample))
        return UDStatus::Invalid; // the pointer only looks around
    if (result == UDStatus::Value && !dragret && refusedByListeners()) {
        forgetFilter(); // else the next point keeps the coordinates of this one
        return UDStatus::Invalid;
    }
    // Rejected input and plain text both drop the coordinates collected so far; the next point
    // starts afresh.
    if (result == UDStatus::Invalid || result == UDStatus::Text)
        forgetFilter();
    return result;
}

bool PointRequest::refusedByListeners()
{
    ZrEdInputValidator* validator = m_document.validator;
    // Without a validator nothing is refused. It is asked only after accept(), so it sees the
    // point with all its coordinates.
    if (!validator)
        return false;
    resbuf value{};
    value.restype = RT3DPOINT;
    std::copy_n(m_level.point, 3, value.value.pointValue);
    ZrString why;
    if (validator->isValidInput(value, why))
        return false;
    // A refusal without a reason stays silent, and the request is simply repeated.
    if (!why.empty())
        m_input.badinput(why, true);
    return true;
}

int PointRequest::finish(int result, ZrGePoint3d& point)
{
    m_document.orthoApplies = false;
    // The graphics, marker, snap cycle and boxes are left alone during a drag, as the next sample
    // still needs them.
    if (ZrEdImpInputPointManager* const watchers = dragret ? nullptr : currentInputPointManager())
        watchers->clearDragGraphics();
    if (SnapMarker* const marker = dragret ? nullptr : currentSnapMarker()) {
        marker->endRequest();
        currentSnapCycle()->end();
    }
    if (ZrCursor* const cursor = currentCursor())
        cursor->setSnapsToObjects(false);
    if (CZrDynInput* const boxes = dragret ? nullptr : getPointerInputManager())
        boxes->forget();
    if (!dragret && followsFaces())
        m_input.UnsetTrackedUCS(result != UDStatus::Null);
    if (!(m_packet.extendedBits & InputExtended::KeepSnapState))
        m_input.ClearBackslashWaitFlag();
    // Stored before the packet is restored, so that the next sample of a drag finds them in
    // setDefaults().
    m_level.savedResultBits = m_packet.resultBits;
    m_level.savedPointExpr = m_packet.pointExpr;
    // The caller gets its bits back, except that HasExtended stays if it was set meanwhile, since
    // the extended bits remain in the packet too.
    m_packet.controlBits = m_controlBefore | (m_packet.controlBits & InputControl::HasExtended);
    m_packet.dragKind = m_kindBefore;
    // With any other status the caller's starting point is kept, and the closing notice below
    // carries that one.
    if (result == UDStatus::Value)
        point.set(m_level.point[0], m_level.point[1], m_level.point[2]);

    const PromptStatusFromUDStatus scope(result);
    const Zorv::PromptStatus answer = getPromptStatusFromUDStatus(result, m_packet.keywordList);
    const ZrEdImpInputPointManager* manager = currentInputPointManager();
    // This closes the notice, so the notifier's destructor has nothing left to send. The keyword
    // goes along only when a keyword was the answer.
    m_notifier.end(answer, inWorld(LocalPoint::ofNumbers(point)),
                   answer == Zorv::eKeyword && manager ? manager->keywordBuffer() : nullptr);
    return result;
}
