/*
 * Shows the watched system variables in a table, where the preferred values can be edited, and
 * below it a list of those that could be added. The dialog keeps no values of its own: changes go
 * to the monitor at once, and after an edit or a press of one of the added buttons showNow()
 * builds table and list from it again. The variable of a row is found by the name in its first
 * cell. OK and Cancel only decide what the caller is told.
 */
#include "window/WatchedVariables.h"

#include "window/MainWindow.h"
#include "window/text.h"

#include "hostui/command_dialogs.h"
#include "variables/variable_reset.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QPushButton>
#include <QTableWidget>
#include <QVBoxLayout>

namespace
{

class WatchedVariables final : public QDialog
{
public:
    WatchedVariables(IZrSysvarMonitorExtend& monitor, QWidget* window)
        : QDialog(window), m_monitor(monitor), m_table(new QTableWidget(0, 3, this)),
          m_others(new QComboBox(this))
    {
        setWindowTitle("Watched system variables");
        m_table->setHorizontalHeaderLabels({"Variable", "Preferred", "Current"});
        m_table->verticalHeader()->hide();
        m_table->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
        m_table->setSelectionBehavior(QAbstractItemView::SelectRows);
        // Only the middle column can be edited, so the row is enough to know what changed.
        connect(m_table, &QTableWidget::cellChanged, this, [this](int row) { takePreferred(row); });

        auto* const tells = new QCheckBox("Notify of changes", this);
        // Set before the signal is connected, so that opening the dialog doesn't switch the
        // monitor.
        tells->setChecked(monitor.isEnabled());
        connect(tells, &QCheckBox::toggled, this,
                [this](bool isOn) { isOn ? m_monitor.enable() : m_monitor.disable(); });
        auto* const more = new QHBoxLayout;
        more->addWidget(m_others, 1);
        more->addWidget(addButton("Add", [this] { watchAnother(); }));
        auto* const rows = new QHBoxLayout;
        rows->addWidget(addButton("Reset all", [this] { setBack(); }));
        rows->addWidget(addButton("Remove", [this] { forgetMarked(); }));
        auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
        connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
        connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);

        auto* const all = new QVBoxLayout(this);
        all->addWidget(m_table);
        all->addLayout(rows);
        all->addLayout(more);
        all->addWidget(tells);
        all->addWidget(buttons);
        showNow();
    }

private:
    // The action is copied into the connection, and showNow() follows it each time, so the actions
    // themselves needn't refresh anything. As no button is an automatic default, Enter isn't taken
    // by one of them.
    template <class Do> QPushButton* addButton(const char* text, Do act)
    {
        auto* const button = new QPushButton(text, this);
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, [this, act] {
            act();
            showNow();
        });
        return button;
    }

    void showNow()
    {
        // Filling a cell counts as a change, too: without this takePreferred() would be called,
        // which calls showNow() again, without end. Only the table's own signals are held back;
        // the view still learns of the new rows from its model.
        const QSignalBlocker still(m_table);
        m_table->setRowCount(0);
        for (auto& [name, variable] : m_monitor) {
            if (!m_monitor.isSysvarMonitored(name))
                continue;
            // Before the cells are made, as one of them shows the current value.
            variable.syncCurrentValue();
            const int row = m_table->rowCount();
            m_table->insertRow(row);
            // Locked, because nameIn() reads the name back from here to find the variable.
            addCell(row, 0, name, variable)->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
            addCell(row, 1, variable.prefered_value().toString(), variable);
            addCell(row, 2, variable.currentValue().toString(), variable)
                ->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable);
        }
        m_others->clear();
        for (const ZrMonitoredSysvar* const other : m_monitor.getNonMonitoredSysvars())
            m_others->addItem(shown(other->name()));
    }

    QTableWidgetItem* addCell(int row, int column, const ZrString& text, const ZrMonitoredSysvar& variable)
    {
        auto* const cell = new QTableWidgetItem(shown(text));
        QFont font = cell->font();
        // All three cells of a row get the same answer, so a variable that differs from what is
        // preferred stands out as a whole row.
        font.setBold(!variable.isPreferedValue());
        cell->setFont(font);
        m_table->setItem(row, column, cell);
        return cell;
    }

    // Needs a row that showNow() has filled: the cell is used without a test for null.
    ZrString nameIn(int row) const { return typed(m_table->item(row, 0)->text()); }

    // What the variable can't be is forgotten.
    void takePreferred(int row)
    {
        if (ZrMonitoredSysvar* const variable = m_monitor.findMonitoredSysvar(nameIn(row))) {
            // A copy: a text that can't be read, or a value the variable doesn't allow, leaves the
            // preferred one untouched.
            ZrMonitoredSysvarValue value = variable->prefered_value();
            if (value.setFromString(typed(m_table->item(row, 1)->text())) && variable->isValidValue(value))
                variable->setPreferedValue(value);
        }
        // Also after a refused text, so the cell goes back to the value that still holds.
        showNow();
    }

    void setBack()
    {
        for (int row = 0; row < m_table->rowCount(); ++row)
            m_monitor.resetMonitoredSysvar(nameIn(row));
    }

    void forgetMarked()
    {
        // The table isn't rebuilt until the loop is over, so the row numbers of the selection stay
        // right while the monitor loses its entries.
        for (const QModelIndex& each : m_table->selectionModel()->selectedRows())
            m_monitor.removeMonitoredSysvar(nameIn(each.row()));
    }

    void watchAnother() // as it is now
    {
        const ZrString name = typed(m_others->currentText());
        // Ends at the first match, so the list isn't walked any further once the monitor has
        // changed. If there is nothing to add, nothing happens.
        for (const ZrMonitoredSysvar* const other : m_monitor.getNonMonitoredSysvars())
            if (other->name() == name)
                return void(m_monitor.addMonitoredSysvarExtend(*other));
    }

    IZrSysvarMonitorExtend& m_monitor;
    QTableWidget* const m_table;
    QComboBox* const m_others;
};

} // namespace

int askWatchedVariables(ZrApResetSysvarMonitorDialogParams& question, MainWindow& window)
{
    return WatchedVariables(*question.getSysvarMonitor(), &window).exec() == QDialog::Accepted
               ? ZrApHostDialogParams::kAccepted
               : ZrApHostDialogParams::kCancelled;
}
