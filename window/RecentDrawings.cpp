/*
 * Offers the recent documents in two forms: numbered entries in a menu, and a tree whose rows can
 * be clicked. Both hand the opening to the WhenCoreWaits callback, so that it runs only once
 * drawings may be opened and closed. For as long as a RecentDrawings lives, open() is registered
 * as the way to execute an action. The tree is rebuilt by refresh() whenever it is shown and after
 * an action or a change of pin.
 */
#include "window/RecentDrawings.h"

#include "window/text.h"

#include "documents/recent_documents.h"
#include "documents/ZrApDocImpManager.h"

#include <QDateTime>
#include <QFileInfo>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLocale>
#include <QMenu>

namespace
{

constexpr int pathRole = Qt::UserRole;

bool open(const ZrString& action, const ZrApRecentDocument& drawing)
{
    // Any action other than ZORV.OpenReadOnly gives false here.
    ZrApDocImpManager::zrDocMgrObj()->addDropOpenFile(drawing.path(), action == L"ZORV.OpenReadOnly", false);
    return true;
}

} // namespace

void addRecentDrawings(QMenu& menu, const WhenCoreWaits& whenCoreWaits)
{
    constexpr int most = 9; // each has a digit for its key
    int count = 0;
    for (ZrApRecentDocumentIterator each; !each.done() && count < most; each.step()) {
        const ZrString path = each.recentDocument()->path();
        const QFileInfo file(shown(path));
        // The first ampersand makes the digit the key of the entry. Those in the name are doubled,
        // or the menu would take them for key marks too: a third file "R&D" becomes "&3  R&&D".
        const QString text = QString("&%1  ").arg(++count) + file.fileName().replace('&', "&&");
        // The path is captured as a copy, because the entry is used after the loop and its
        // iterator are gone.
        menu.addAction(text + '\t' + file.path(), &menu, [whenCoreWaits, path] {
            whenCoreWaits([path] { ZrApRecentDocumentAction::Execute(L"ZORV.Open", path); });
        });
    }
}

RecentDrawings::RecentDrawings(WhenCoreWaits whenCoreWaits, QWidget* parent)
    : QTreeWidget(parent), m_whenCoreWaits(std::move(whenCoreWaits))
{
    setHeaderLabels({"Recent drawings", "Folder", "Changed"});
    setRootIsDecorated(false);
    setAlternatingRowColors(true);
    setContextMenuPolicy(Qt::CustomContextMenu);
    header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    header()->setStretchLastSection(true);
    ZrApRecentDocumentAction::setExecution(open);
    connect(this, &QTreeWidget::itemClicked, this,
            [this](const QTreeWidgetItem* item) { act("ZORV.Open", item->data(0, pathRole).toString()); });
    connect(this, &QWidget::customContextMenuRequested, this, &RecentDrawings::showActions);
}

RecentDrawings::~RecentDrawings()
{
    ZrApRecentDocumentAction::setExecution(nullptr);
}

void RecentDrawings::refresh()
{
    clear();
    for (ZrApRecentDocumentIterator each; !each.done(); each.step()) {
        const QFileInfo file(shown(each.recentDocument()->path()));
        const QString pin = each.recentDocument()->isPinned() ? QString::fromUtf8("★ ") : QString();
        const QString changed =
            file.exists() ? QLocale().toString(file.lastModified(), QLocale::ShortFormat) : "not there";
        auto* const item = new QTreeWidgetItem(this, {pin + file.fileName(), file.path(), changed});
        // The visible text can't serve as the path, since a pinned file has a star before its
        // name. Clicks, Enter and the context menu read the path from here.
        item->setData(0, pathRole, file.filePath());
        item->setToolTip(0, shown(each.recentDocument()->version()));
    }
}

void RecentDrawings::showEvent(QShowEvent* event)
{
    refresh();
    QTreeWidget::showEvent(event);
    // With an empty list this is null and no item is current; keyPressEvent() then leaves Enter to
    // the tree.
    setCurrentItem(topLevelItem(0));
    setFocus(); // Enter goes on with the last one
}

void RecentDrawings::keyPressEvent(QKeyEvent* event)
{
    // Enter emits itemClicked, so it takes the same way to act() as the mouse.
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isEnter && currentItem())
        itemClicked(currentItem(), 0);
    else
        QTreeWidget::keyPressEvent(event);
}

void RecentDrawings::act(const QString& action, const QString& path)
{
    // Action and path are converted and copied now, as the step may run later. The refresh belongs
    // to the same step, so that it comes after the action.
    m_whenCoreWaits([this, action = typed(action), path = typed(path)] {
        ZrApRecentDocumentAction::Execute(action, path);
        refresh();
    });
}

void RecentDrawings::showActions(const QPoint& place)
{
    const QTreeWidgetItem* const item = itemAt(place);
    if (!item)
        return;
    // Copied before the menu opens, because its entries can lead to refresh(), which deletes the
    // items.
    const QString path = item->data(0, pathRole).toString();
    QMenu menu(this);
    ZrApRecentDocumentAction::Iterate([&](const ZrString& action, const ZrString& label) {
        if (ZrApRecentDocumentAction::CanExecute(action, typed(path)))
            menu.addAction(shown(label), this, [this, path, action] { act(shown(action), path); });
        return true;
    });
    // The slot receives the new state of the check mark, so one entry both pins and unpins.
    QAction* const pinned = menu.addAction("Keep in this list", this, [this, path](bool on) {
        if (ZrApRecentDocument* const drawing = ZrApRecentDocument::fromPath(typed(path)))
            drawing->pin(on);
        refresh();
    });
    const ZrApRecentDocument* const drawing = ZrApRecentDocument::fromPath(typed(path));
    pinned->setCheckable(true);
    pinned->setChecked(drawing && drawing->isPinned());
    menu.exec(mapToGlobal(place));
}
