// The drawings that the user worked on lately: in a menu, and on the page that stands in for them while none
// is open.
#pragma once

#include <QTreeWidget>

#include <functional>

class QMenu;

// Runs a step as soon as drawings may be opened and closed.
using WhenCoreWaits = std::function<void(std::function<void()> step)>;

void addRecentDrawings(QMenu& menu, const WhenCoreWaits& whenCoreWaits);

class RecentDrawings final : public QTreeWidget
{
public:
    RecentDrawings(WhenCoreWaits whenCoreWaits, QWidget* parent);
    ~RecentDrawings() override;

protected:
    void showEvent(QShowEvent* event) override; // no drawing is open any more
    void keyPressEvent(QKeyEvent* event) override;

private:
    void refresh();
    void act(const QString& action, const QString& path);
    void showActions(const QPoint& place);

    WhenCoreWaits m_whenCoreWaits;
};
