// Over the lower edge of the drawing while a name is typed: the commands that begin so, or those that an
// unknown name may have meant, each with what it does.
#pragma once

#include "runtime/ZrString.h"

#include <QTreeWidget>

#include <functional>
#include <vector>

struct SuggestedCommand {
    ZrString name;    // as it would be typed
    ZrString command; // that it runs
};

class Suggestions final : public QTreeWidget
{
public:
    explicit Suggestions(QWidget* window);

    void show(const std::vector<SuggestedCommand>& commands, QPoint lowerLeft); // none: it goes
    void chooseFirst();                                                         // Enter takes it
    bool takeKey(int key); // arrows and Enter; false: the key is for the command line

    std::function<void(const QString& name)> onChosen;
};
