/*
 * Lets the user choose how to divide the window or a sheet into viewports, and what each one
 * shows. The list on the left selects a configuration, TilePicker draws its tiles, and the boxes
 * beside it set view and style of the picked tile. The row in the list is also the index into the
 * question's configurations, so rows must neither move nor vanish. Edits go straight into those
 * configurations, while the selection, spacing and new name are handed over in isAnswered().
 * askTiles() runs it all and turns the outcome into a result code.
 */
#include "window/TilesDialog.h"

#include "window/forms.h"
#include "window/MainWindow.h"
#include "window/text.h"

#include "hostui/command_dialogs.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QDialog>
#include <QFormLayout>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QPushButton>
#include <QVBoxLayout>

#include <algorithm>

namespace
{

// Heights of tiles count from below.
QRectF placeOf(const TileArea& tile, const QSize& size)
{
    // Widgets count from the top, so the upper edge y1 gives the top: a tile with x0 and y1 of 0.5
    // that is half as wide and high as the whole lies, in 48 by 32, at (24, 16) and measures 24 by
    // 16.
    return {tile.x0 * size.width(), (1 - tile.y1) * size.height(), tile.width() * size.width(),
            tile.height() * size.height()};
}

QIcon pictureOf(const VportCfgObj& offered)
{
    constexpr QSize size(48, 32);
    // One pixel more each way, as drawRect() draws its right and lower lines just beyond the given
    // size. The icon size of the list, 49 by 33, matches this.
    QPixmap picture(size + QSize(1, 1));
    picture.fill(Qt::white);
    QPainter painter(&picture);
    for (const VportObj& tile : offered.tiles)
        painter.drawRect(placeOf(tile.area, size));
    return picture;
}

// The tiles as they will lie, each with the name of what it shows. One is picked.
class TilePicker final : public QFrame
{
public:
    explicit TilePicker(QWidget* parent) : QFrame(parent) { setFixedSize(280, 180); }

    // Rebuilds the buttons but keeps the picked index. It needs at least one tile, and each view
    // must be an index into views.
    void show(const std::vector<VportObj>& tiles, const std::vector<ZrString>& views)
    {
        const int picked = m_buttons ? m_buttons->checkedId() : -1;
        // Since this deletes the buttons, it must not run from a click on one of them; whenPicked
        // therefore leads to showPicked(), which just updates the boxes.
        delete m_buttons;
        qDeleteAll(findChildren<QPushButton*>());
        m_buttons = new QButtonGroup(this);
        for (const VportObj& tile : tiles) {
            auto* const button = new QPushButton(toLabel(views[static_cast<std::size_t>(tile.view)]), this);
            button->setCheckable(true);
            button->setAutoDefault(false);
            button->setGeometry(placeOf(tile.area, size()).toRect());
            button->show();
            // The index of the tile serves as the button's id, which picked() gives back.
            m_buttons->addButton(button, static_cast<int>(&tile - tiles.data()));
        }
        const int count = static_cast<int>(tiles.size());
        // Going from four tiles with the last picked to two picks index 1; with none picked
        // before, -1 becomes 0.
        m_buttons->button(std::clamp(picked, 0, count - 1))->setChecked(true);
        QObject::connect(m_buttons, &QButtonGroup::idClicked, this, [this] { whenPicked(); });
    }
    // Valid once show() has run, which creates the group and checks a button.
    std::size_t picked() const { return static_cast<std::size_t>(m_buttons->checkedId()); }

    std::function<void()> whenPicked;

private:
    QButtonGroup* m_buttons = nullptr;
};

class TilesDialog final : public QDialog
{
public:
    TilesDialog(ZrApViewportsDialogParams& question, MainWindow& window);

    bool isAnswered();

private:
    VportCfgObj& chosen() const;
    QLayout* arrangements();
    void addTiles();
    void lookFromAllSides(bool isWanted);
    void showChosen();
    void showPicked();
    void followPicked();

    ZrApViewportsDialogParams& m_question;
    QFormLayout &m_form, &m_fields;
    QListWidget* const m_list = new QListWidget(this);
    QPushButton* const m_rename = new QPushButton("Rename", this);
    QPushButton* const m_erase = new QPushButton("Delete", this);
    TilePicker* const m_tiles = new TilePicker(this);
    QComboBox* const m_all = new QComboBox(this);
    QComboBox* const m_view = new QComboBox(this);
    QComboBox* const m_style = new QComboBox(this);
    QComboBox* m_place = nullptr; // on the sheet there is neither
    QLineEdit* m_name = nullptr;
    LengthLine* m_spacing = nullptr;
};

TilesDialog::TilesDialog(ZrApViewportsDialogParams& question, MainWindow& window)
    : QDialog(&window), m_question(question), m_form(*new QFormLayout(this)), m_fields(*new QFormLayout)
{
    setWindowTitle("Viewports");
    auto* const halves = new QHBoxLayout;
    halves->addLayout(arrangements());
    // Hung into the dialog's layout before it gets its rows, so that its parent widget is known by
    // then.
    halves->addLayout(&m_fields);
    m_form.addRow(halves);
    if (question.isForSheet()) {
        m_spacing = addLength(m_fields, "Spacing", question.spacing());
        m_spacing->limit(0);
    } else {
        m_place = new QComboBox(this);
        m_place->addItems({"Whole window", "Current viewport"});
        m_fields.addRow("Divide", m_place);
    }
    addTiles();
    if (!question.isForSheet()) {
        m_name = new QLineEdit(this);
        m_fields.addRow("Save under the name", m_name);
    }
    // Comes last: it sets off currentRowChanged and so the first showChosen(), which needs the
    // boxes filled and the tiles connected.
    m_list->setCurrentRow(0);
}

VportCfgObj& TilesDialog::chosen() const
{
    // While no row is current, the first one stands in, so there must be at least one
    // configuration.
    const auto row = static_cast<std::size_t>(std::max(m_list->currentRow(), 0));
    return static_cast<VportCfgObj&>(*(*m_question.getViewportConfigurations())[row]);
}

// The usual arrangements, and those that the drawing keeps.
QLayout* TilesDialog::arrangements()
{
    m_list->setIconSize({49, 33});
    m_list->setSizeAdjustPolicy(QAbstractScrollArea::AdjustToContents); // all are seen at once
    for (CObject* const each : *m_question.getViewportConfigurations()) {
        const auto& offered = static_cast<const VportCfgObj&>(*each);
        auto* const item = new QListWidgetItem(pictureOf(offered), shown(offered.name), m_list);
        // The item is already in the list here, so the first has a count of 1 and can't be renamed
        // or deleted. The editable flag also records this for showChosen().
        const bool isKept = offered.pieces.empty() && m_list->count() > 1;
        item->setFlags(isKept ? item->flags() | Qt::ItemIsEditable : item->flags());
    }
    connect(m_list, &QListWidget::itemDoubleClicked, this, &QDialog::accept);
    m_list->setEditTriggers(QAbstractItemView::EditKeyPressed);
    connect(m_list, &QListWidget::currentRowChanged, this,
            [this] { m_all->currentIndex() > 0 ? lookFromAllSides(true) : showChosen(); });
    // Connected after the list is filled, as setting the flags of an item also raises itemChanged.
    // The handler writes to the current row, which is the one that Rename edits.
    connect(m_list, &QListWidget::itemChanged, this, [this](const QListWidgetItem* item) {
        const ZrString name = typed(item->text().trimmed());
        // Typing the old name again clears newName, so that no renaming is left.
        chosen().newName = name == chosen().name ? ZrString() : name;
    });
    connect(m_rename, &QPushButton::clicked, m_list, [this] { m_list->editItem(m_list->currentItem()); });
    connect(m_erase, &QPushButton::clicked, m_list, [this] {
        chosen().isDeleted = true;
        // Hidden and not removed, or the rows after it would point to the wrong configurations.
        m_list->currentItem()->setHidden(true);
        m_list->setCurrentRow(0);
    });
    auto* const changes = new QHBoxLayout;
    for (QPushButton* const each : {m_rename, m_erase}) {
        each->setAutoDefault(false);
        changes->addWidget(each);
    }
    auto* const column = new QVBoxLayout;
    column->addWidget(m_list);
    column->addLayout(changes);
    return column;
}

void TilesDialog::addTiles()
{
    for (const ZrString& each : m_question.viewNames())
        m_view->addItem(shown(each));
    for (const ZrString& each : m_question.styleNames())
        m_style->addItem(shown(each));
    // Takes its first entry from m_view, which must be filled before. That entry stands for view
    // 0, which lookFromAllSides() sets.
    m_all->addItems({m_view->itemText(0), "Top, front, right and isometric"});
    m_tiles->whenPicked = [this] { showPicked(); };
    connect(m_all, &QComboBox::activated, this, [this] { lookFromAllSides(m_all->currentIndex() > 0); });
    // activated comes from the user's choice alone, so when showPicked() sets the boxes nothing is
    // written back to the tile.
    for (QComboBox* const each : {m_view, m_style})
        connect(each, &QComboBox::activated, this, [this] { followPicked(); });
    m_fields.addRow("All views", m_all);
    m_fields.addRow("Viewport", m_tiles);
    m_fields.addRow("Its view", m_view);
    m_fields.addRow("Its visual style", m_style);
}

void TilesDialog::lookFromAllSides(bool isWanted)
{
    // Overwrites views that were picked for single tiles; their styles stay.
    for (VportObj& each : chosen().tiles)
        each.view = isWanted ? each.viewFromItsSide : 0;
    showChosen();
}

void TilesDialog::showChosen()
{
    const bool isKept = m_list->currentItem()->flags() & Qt::ItemIsEditable;
    m_rename->setEnabled(isKept);
    m_erase->setEnabled(isKept);
    m_tiles->show(chosen().tiles, m_question.viewNames());
    showPicked();
}

void TilesDialog::showPicked()
{
    const VportObj& tile = chosen().tiles[m_tiles->picked()];
    m_view->setCurrentIndex(tile.view);
    m_style->setCurrentIndex(tile.style);
}

void TilesDialog::followPicked()
{
    VportObj& tile = chosen().tiles[m_tiles->picked()];
    tile.view = m_view->currentIndex();
    tile.style = m_style->currentIndex();
    // Drawn again because the button bears the name of the view; the same tile stays picked.
    m_tiles->show(chosen().tiles, m_question.viewNames());
}

bool TilesDialog::isAnswered()
{
    if (!isFilledIn(*this, m_form))
        return false;
    m_question.setSelectedViewportConfig(&chosen());
    // For a sheet there is no such box, and the answer is true, as with "Whole window".
    m_question.setApplyConfigurationToDisplay(!m_place || m_place->currentIndex() == 0);
    m_question.setSpacing(m_spacing ? m_spacing->value() : 0);
    m_question.setNewConfigurationName(m_name ? typed(m_name->text()).c_str() : L"");
    return true;
}

} // namespace

int askTiles(ZrApViewportsDialogParams& question, MainWindow& window)
{
    return TilesDialog(question, window).isAnswered() ? ZrApHostDialogParams::kAccepted
                                                      : ZrApHostDialogParams::kCancelled;
}
