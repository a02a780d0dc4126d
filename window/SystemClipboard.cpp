/*
 * Carries data between the clipboard that the core uses and the one that Qt shares with other
 * programs. The core reports the begin and the end of a use through one callback: at the begin
 * bringIn() fetches what others have copied, at the end giveOut() passes on what the core has
 * copied. m_isNewer, raised by Qt's dataChanged, says that a fetch is due; m_known, the core's
 * sequence number at the last exchange, tells whether there is something to give. Both directions
 * must update m_known, or data just fetched would be sent straight back.
 */
#include "window/SystemClipboard.h"

#include "window/icons.h"
#include "window/text.h"

#include "clipboard/drop_and_clipboard.h"
#include "database/text_files.h"
#include "imaging/bitmap.h"
#include "winemu/clipboard.h"
#include "winemu/memory.h"

#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QImage>
#include <QMimeData>
#include <QRegularExpression>

#include <algorithm>

namespace
{

// The order counts when reading, as formattedTextOf() takes the first type that has data;
// giveOut() offers the text under all of them.
constexpr const char* formattedTypes[] = {"text/rtf", "application/rtf", "text/richtext"};

// What modules may know how to embed, unlike pictures and texts.
const QRegularExpression documentType("^application/(?!x-qt-)");

void put(unsigned format, const QByteArray& data)
{
    // Movable memory must be locked to get a pointer to it. The block isn't freed here, since
    // SetClipboardData takes ownership of it.
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, static_cast<std::size_t>(data.size()));
    std::copy(data.begin(), data.end(), static_cast<char*>(GlobalLock(block)));
    GlobalUnlock(block);
    SetClipboardData(format, block);
}

void putText(const std::wstring& text)
{
    // The closing null goes along: "AB" makes three letters, so 12 bytes where wchar_t has four.
    put(ClipboardFormat::UnicodeText, {reinterpret_cast<const char*>(text.c_str()),
                                       static_cast<qsizetype>((text.size() + 1) * sizeof(wchar_t))});
}

QByteArray formattedTextOf(const QMimeData& there)
{
    for (const char* const type : formattedTypes)
        if (const QByteArray text = there.data(type); !text.isEmpty())
            return text;
    return {};
}

QImage pictureThere()
{
    const HGLOBAL block = GetClipboardData(ClipboardFormat::Bitmap);
    if (!block)
        return {};
    const Imvel::Image picture =
        zr::decodeBitmap({static_cast<const char*>(GlobalLock(block)), GlobalSize(block)});
    GlobalUnlock(block);
    return imageOf(picture);
}

QByteArray formattedTextThere()
{
    const HGLOBAL block = GetClipboardData(zr::formattedTextFormat());
    if (!block)
        return {};
    const QByteArray text(static_cast<const char*>(GlobalLock(block)),
                          static_cast<qsizetype>(GlobalSize(block)) - 1); // without its end
    GlobalUnlock(block);
    return text;
}

QString textThere()
{
    const HGLOBAL block = GetClipboardData(ClipboardFormat::UnicodeText);
    if (!block)
        return {};
    const auto* const letters = static_cast<const wchar_t*>(GlobalLock(block));
    // A block may be longer than its text, so the text ends at the first null, or with the block
    // if there is none.
    const auto* const end = std::find(letters, letters + GlobalSize(block) / sizeof(wchar_t), L'\0');
    const QString text = QString::fromWCharArray(letters, end - letters);
    GlobalUnlock(block);
    return text;
}

} // namespace

SystemClipboard::SystemClipboard()
{
    m_connection = QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, [this] {
        m_isNewer = true;
        m_hasWaited.invalidate();
    });
    zr::onClipboardUse([this](bool begins) { begins ? bringIn() : giveOut(); });
}

SystemClipboard::~SystemClipboard()
{
    // The callback holds this object, so it has to be withdrawn before the members go.
    zr::onClipboardUse({});
    QObject::disconnect(m_connection);
}

void SystemClipboard::bringIn()
{
    constexpr int pause = 3000, longWait = 1000; // milliseconds: a menu asks several times
    // After a slow answer the other program isn't asked again for three seconds, or each query of
    // a menu could block anew. The next dataChanged invalidates the timer, so new content is
    // fetched without that delay.
    if (!m_isNewer || (m_hasWaited.isValid() && !m_hasWaited.hasExpired(pause)))
        return;
    m_isNewer = false;
    QElapsedTimer asked;
    asked.start();
    const QMimeData* const there = QGuiApplication::clipboard()->mimeData();
    const bool isEmpty = !there || there->formats().isEmpty();
    if (asked.hasExpired(longWait))
        m_hasWaited.start();
    if (isEmpty) { // who copied last has ended, or is busy and gives it later
        m_isNewer = true;
        if (EnumClipboardFormats(0)) { // scripts count changes
            EmptyClipboard();
            // Otherwise giveOut() would take this emptying for a copy and replace the system's
            // content with nothing.
            m_known = GetClipboardSequenceNumber();
        }
        return;
    }
    const bool hasDrawing = there->hasFormat(drawingType);
    const QByteArray formatted = formattedTextOf(*there);
    const bool hasText = there->hasText() || !formatted.isEmpty();
    // One kind is taken, in the order drawing, text, picture, documents: a text that comes with a
    // picture of itself arrives as text.
    const bool hasPicture = !hasDrawing && !hasText && there->hasImage();
    const QStringList documents =
        !hasDrawing && !hasText && !hasPicture ? there->formats().filter(documentType) : QStringList();
    if (!hasDrawing && !hasText && !hasPicture && documents.isEmpty())
        return; // nothing of use: what was copied here stays
    EmptyClipboard();
    if (hasDrawing) {
        const QByteArray packed = there->data(drawingType);
        // A drawing that was announced but came empty is asked for again at the next use.
        m_isNewer = packed.isEmpty();
        CZrClipBoard::unpack({packed.constData(), static_cast<std::size_t>(packed.size())});
    } else if (hasText) {
        putText(there->hasText()
                    ? there->text().toStdWString()
                    : zr::textOfFile({formatted.data(), static_cast<std::size_t>(formatted.size())}).c_str());
        if (!formatted.isEmpty())
            put(zr::formattedTextFormat(), formatted);
    } else if (hasPicture) {
        constexpr int fileHeader = 14; // the clipboard has what follows it
        QBuffer file;
        qvariant_cast<QImage>(there->imageData()).convertToFormat(QImage::Format_RGB32).save(&file, "BMP");
        put(ClipboardFormat::Bitmap, file.data().mid(fileHeader));
    }
    for (const QString& type : documents)
        if (const QByteArray data = there->data(type); !data.isEmpty())
            put(RegisterClipboardFormat(type.toStdWString().c_str()), data);
    // Read after the last change made here, so that giveOut() finds nothing new in what came from
    // outside.
    m_known = GetClipboardSequenceNumber();
}

void SystemClipboard::giveOut()
{
    if (m_known == GetClipboardSequenceNumber())
        return;
    m_known = GetClipboardSequenceNumber();
    auto* const content = new QMimeData;
    const std::string drawing = CZrClipBoard::pack();
    if (!drawing.empty())
        content->setData(drawingType, {drawing.data(), static_cast<qsizetype>(drawing.size())});
    if (const QString text = textThere(); !text.isEmpty())
        content->setText(text);
    if (const QByteArray text = formattedTextThere(); !text.isEmpty())
        for (const char* const type : formattedTypes)
            content->setData(type, text);
    if (const QImage picture = pictureThere(); !picture.isNull())
        content->setImageData(picture);
    QGuiApplication::clipboard()->setMimeData(content); // takes it over
    // Cleared last, because setMimeData() can raise dataChanged, whose handler sets the flag; the
    // next use would then fetch back what was just given.
    m_isNewer = false;
}
