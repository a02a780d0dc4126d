#include "window/SystemClipboard.h"

#include "window/text.h"

#include "clipboard/drop_and_clipboard.h"
#include "winemu/clipboard.h"
#include "winemu/memory.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include <algorithm>

namespace
{

const QString drawingType = "application/x-zorv-drawing";

void putText(const std::wstring& text)
{
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE, (text.size() + 1) * sizeof(wchar_t));
    std::copy_n(text.c_str(), text.size() + 1, static_cast<wchar_t*>(GlobalLock(block)));
    GlobalUnlock(block);
    SetClipboardData(ClipboardFormat::UnicodeText, block);
}

QString textThere()
{
    const HGLOBAL block = GetClipboardData(ClipboardFormat::UnicodeText);
    if (!block)
        return {};
    const auto* const letters = static_cast<const wchar_t*>(GlobalLock(block));
    const auto* const end = std::find(letters, letters + GlobalSize(block) / sizeof(wchar_t), L'\0');
    const QString text = QString::fromWCharArray(letters, end - letters);
    GlobalUnlock(block);
    return text;
}

} // namespace

SystemClipboard::SystemClipboard()
{
    m_connection = QObject::connect(QGuiApplication::clipboard(), &QClipboard::dataChanged,
                                    [this] { m_isNewer = true; });
    zr::onClipboardUse([this](bool begins) { begins ? bringIn() : giveOut(); });
}

SystemClipboard::~SystemClipboard()
{
    zr::onClipboardUse({});
    QObject::disconnect(m_connection);
}

void SystemClipboard::bringIn()
{
    if (!m_isNewer)
        return;
    m_isNewer = false;
    const QMimeData* const there = QGuiApplication::clipboard()->mimeData();
    const bool hasDrawing = there && there->hasFormat(drawingType);
    if (!hasDrawing && !(there && there->hasText()))
        return; // nothing of use: what was copied here stays
    EmptyClipboard();
    if (hasDrawing) {
        const QByteArray packed = there->data(drawingType);
        CZrClipBoard::unpack({packed.constData(), static_cast<std::size_t>(packed.size())});
    } else {
        putText(there->text().toStdWString());
    }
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
    QGuiApplication::clipboard()->setMimeData(content); // takes it over
    m_isNewer = false;
}
