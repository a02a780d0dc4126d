/*
 * Turns what is dragged over the canvas into offers to modules and, where none takes it, into
 * calls of onFiles, onObjects or onText. enter() builds the data object for modules once and keeps
 * it in m_data for the moves that follow; leave() and drop() give it up. Modules are asked only
 * while the core waits for the user, so EventLoop::isWaiting() is tested anew at every step. A
 * hint beside the pointer shows the thumbnail of a single dragged drawing and says what the held
 * keys would do with it.
 */
#include "window/Drops.h"

#include "window/EventLoop.h"
#include "window/icons.h"
#include "window/SystemClipboard.h"

#include "database/drawing_files.h"
#include "hostui/drop_targets.h"
#include "winemu/clipboard.h"
#include "winemu/memory.h"

#include <QDragEnterEvent>
#include <QLabel>
#include <QMimeData>
#include <QUrl>
#include <QVBoxLayout>

#include <algorithm>

namespace
{

// URLs of the web are left out, so a drag that has URLs may still give an empty list.
QStringList filesIn(const QMimeData& data)
{
    QStringList files;
    for (const QUrl& url : data.urls())
        if (url.isLocalFile())
            files << url.toLocalFile();
    return files;
}

HGLOBAL blockOf(const QByteArray& data)
{
    // A moveable block is known by a handle and has no fixed address, hence the lock around the
    // copying.
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, static_cast<std::size_t>(data.size()));
    std::ranges::copy(data, static_cast<char*>(GlobalLock(block)));
    GlobalUnlock(block);
    return block;
}

// Texts and files as all programs have them, the rest under the names of their types.
std::unique_ptr<COleDataObject> forModules(const QMimeData& data)
{
    auto all = std::make_unique<COleDataObject>();
    if (data.hasText()) {
        const std::wstring text = data.text().toStdWString();
        // The 1 takes the terminating null along, by which readers of this format find the end:
        // "ab" makes three characters.
        all->CacheGlobalData(ClipboardFormat::UnicodeText,
                             blockOf({reinterpret_cast<const char*>(text.c_str()),
                                      static_cast<qsizetype>((text.size() + 1) * sizeof(wchar_t))}));
    }
    std::vector<std::wstring> files;
    for (const QString& each : filesIn(data))
        files.push_back(each.toStdWString());
    if (!files.empty())
        all->CacheGlobalData(ClipboardFormat::FileList, MakeDroppedFiles(files, {}));
    // A text is therefore there twice, once as UnicodeText and once under its MIME name.
    for (const QString& type : data.formats())
        all->CacheGlobalData(RegisterClipboardFormat(type.toStdWString().c_str()), blockOf(data.data(type)));
    return all;
}

DWORD keysOf(const QDropEvent& event)
{
    // These are the bits of MK_LBUTTON and its kin: the left button with Ctrl gives 1 + 8 = 9.
    constexpr DWORD left = 1, right = 2, shift = 4, control = 8;
    return (event.buttons() & Qt::LeftButton ? left : 0) | (event.buttons() & Qt::RightButton ? right : 0) |
           (event.modifiers() & Qt::ShiftModifier ? shift : 0) |
           (event.modifiers() & Qt::ControlModifier ? control : 0);
}

DropMeans meansOf(const QDropEvent& event)
{
    // Ctrl is looked at first, so Ctrl and Shift together mean Refer.
    return event.modifiers() & Qt::ControlModifier ? DropMeans::Refer
           : event.modifiers() & Qt::ShiftModifier ? DropMeans::Insert
                                                   : DropMeans::Open;
}

} // namespace

Drops::Drops(QWidget& canvas)
    : m_canvas(canvas), m_hint(new QFrame(&canvas)), m_picture(new QLabel(m_hint)),
      m_words(new QLabel(m_hint))
{
    m_hint->setAutoFillBackground(true);
    m_hint->setFrameStyle(QFrame::Box);
    auto* const column = new QVBoxLayout(m_hint);
    column->addWidget(m_picture);
    column->addWidget(m_words);
    m_hint->hide();
}

Drops::~Drops() = default;

// What a module says counts, also that it doesn't want it there.
bool Drops::isTaken(QDragMoveEvent& event, QPoint pixel, bool begins)
{
    // False leaves the event untouched, and the caller decides about it.
    if (!m_data || !EventLoop::isWaiting())
        return false;
    const DWORD effect = DropTargets::drag(*m_data, keysOf(event), {pixel.x(), pixel.y()}, begins);
    if (effect == DropTargets::notTaken)
        return false;
    constexpr DWORD moves = 2;
    event.setDropAction(effect == moves ? Qt::MoveAction : Qt::CopyAction);
    // An effect of 0 is an answer too: the event is refused, and the true below keeps the caller
    // from accepting it after all.
    event.setAccepted(effect != 0);
    return true;
}

void Drops::enter(QDragEnterEvent& event, QPoint pixel)
{
    const QMimeData& data = *event.mimeData();
    // If the core computes at this moment, m_data stays null and modules hear nothing of this
    // drag, even if the core begins to wait before it ends.
    m_data = DropTargets::areThere() && EventLoop::isWaiting() ? forModules(data) : nullptr;
    if (isTaken(event, pixel, true))
        return;
    if (data.hasUrls() || data.hasText() || data.hasFormat(drawingType))
        event.acceptProposedAction();
    else
        event.setAccepted(m_data != nullptr); // one may want it elsewhere in the window
    showDrawing(data);
    placeHint(event);
}

void Drops::move(QDragMoveEvent& event, QPoint pixel)
{
    // Asked again at every move, as the answer may differ from place to place.
    if (!isTaken(event, pixel, false))
        event.acceptProposedAction();
    // The keys may have changed as well as the place, so the words are chosen anew.
    placeHint(event);
}

void Drops::leave()
{
    m_hint->hide();
    // m_data is emptied in either case, but modules hear of the end only if they had been offered
    // something.
    if (std::exchange(m_data, nullptr) && EventLoop::isWaiting())
        DropTargets::leave();
}

void Drops::drop(QDropEvent& event, QPoint pixel)
{
    m_hint->hide();
    // Taken out of the member first, so that m_data is already empty while a module works on the
    // drop, and the object is freed on every way out.
    const auto forModules = std::exchange(m_data, nullptr);
    constexpr DWORD copies = 1, moves = 2;
    const DWORD effect =
        forModules && EventLoop::isWaiting()
            ? DropTargets::drop(*forModules, event.dropAction() == Qt::MoveAction ? moves : copies,
                                {pixel.x(), pixel.y()})
            : DropTargets::notTaken;
    const QMimeData& data = *event.mimeData();
    if (effect != DropTargets::notTaken)
        event.setDropAction(effect == moves ? Qt::MoveAction : effect ? Qt::CopyAction : Qt::IgnoreAction);
    else
        event.setDropAction(Qt::CopyAction); // whoever moves files would delete them now
    event.accept();
    if (effect != DropTargets::notTaken)
        return;
    // The order matters: QMimeData also reports text when it has nothing but URLs, so text comes
    // last. A link to a web page is no local file and thus ends in onText.
    if (const QStringList files = filesIn(data); !files.isEmpty())
        onFiles(files, pixel, meansOf(event));
    else if (data.hasFormat(drawingType))
        onObjects(data.data(drawingType), pixel);
    else if (data.hasText())
        onText(data.text(), pixel);
}

void Drops::showDrawing(const QMimeData& data)
{
    const QStringList files = filesIn(data);
    // Several files at once get no hint, though drop() passes them all on.
    m_hint->setVisible(files.size() == 1 && isDrawingToDrop(typed(files.front())));
    if (m_hint->isHidden())
        return;
    constexpr int side = 180;
    const QPixmap picture = QPixmap::fromImage(imageOf(zr::decodePng(zrdbThumbnailOf(typed(files.front())))));
    // Without a thumbnail only the label for it goes away; the words are still shown.
    m_picture->setHidden(picture.isNull());
    // The longer side becomes 180: a picture of 256 x 128 is shown as 180 x 90.
    if (!picture.isNull())
        m_picture->setPixmap(picture.scaled(side, side, Qt::KeepAspectRatio, Qt::SmoothTransformation));
}

// Beside the pointer, and always within the drawing.
void Drops::placeHint(const QDropEvent& event)
{
    if (m_hint->isHidden())
        return;
    constexpr const char* words[] = {"Opens it. Shift inserts it here, Ctrl attaches it.", "Inserts it here.",
                                     "Attaches it here."}; // as DropMeans
    m_words->setText(words[static_cast<int>(meansOf(event))]);
    // The new words may need another size, and the clamping below reckons with it.
    m_hint->adjustSize();
    constexpr int beside = 24;
    const QPoint place = event.position().toPoint() + QPoint(beside, beside);
    // With a canvas 800 wide, a hint 200 wide and the pointer at 700, 724 is cut to 600. The inner
    // max keeps the upper limit from falling below 0 when the hint is larger than the canvas,
    // which std::clamp doesn't allow.
    m_hint->move(std::clamp(place.x(), 0, std::max(m_canvas.width() - m_hint->width(), 0)),
                 std::clamp(place.y(), 0, std::max(m_canvas.height() - m_hint->height(), 0)));
}
