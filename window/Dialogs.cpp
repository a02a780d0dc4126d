/*
 * Answers the core's requests for dialogs with Qt dialogs. The Dialogs constructor registers one
 * host object for each kind it serves, and each host wraps a free function. When the core calls
 * showDialog(), that function reads the question, shows its dialog, writes the answers back into
 * the same question and returns a code, which the host stores there too. File requests take the
 * longest way: filters are built, FileDialog settles what the typed name means, and the dialog
 * returns until the file can be used. The core holds plain pointers to the hosts, so the
 * destructor takes them off again.
 */
#include "window/Dialogs.h"

#include "window/ColourDialog.h"
#include "window/EarlyKeys.h"
#include "window/EventLoop.h"
#include "window/forms.h"
#include "window/LoftDialog.h"
#include "window/MainWindow.h"
#include "window/PlotDialog.h"
#include "window/PlotProgress.h"
#include "window/text.h"
#include "window/TilesDialog.h"
#include "window/WatchedVariables.h"

#include "application/host_hooks.h"
#include "database/partial_opening.h"
#include "database/symbol_search.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "hostui/command_dialogs.h"
#include "hostui/drawing_dialogs.h"
#include "hostui/file_requests.h"
#include "hostui/file_types.h"
#include "hostui/picker_dialogs.h"
#include "layouts/plot_dialog.h"
#include "requests/host_dialogs.h"
#include "settings/preference_block.h"
#include "settings/product_texts.h"
#include "variables/system_variables.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFileDialog>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QInputDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMessageBox>
#include <QPainter>
#include <QPushButton>
#include <QSpinBox>
#include <QTreeView>

#include <chrono>
#include <memory>
#include <optional>
#include <utility>

namespace
{

using Answer = ZrApHostDialogParams;

// Fits a plain function to the core's interface. It keeps the window by reference, so the window
// must outlive it.
template <class Question> class Dialog final : public IZrApHostDialog
{
public:
    using Ask = int (*)(Question& question, MainWindow& window);

    Dialog(Ask ask, MainWindow& window) : m_ask(ask), m_window(window) {}

    int showDialog(ZrApHostDialogParams* params) override
    {
        // Says that no question was put. Whatever the user decides, cancelling included, travels
        // in the parameters, and the function returns 0.
        constexpr int notRun = 1;
        if (!params)
            return notRun;
        m_window.refreshForDialog(); // nothing else does while the core waits for the answer
        // The cast isn't checked at run time. It holds only if the function given to serve() takes
        // the parameter type that the core passes for that kind.
        params->setReturnCode(m_ask(static_cast<Question&>(*params), m_window));
        EventLoop::hasRested();
        // Where a second window lay over the dialog and both close at once, some desktops leave the keyboard
        // to none.
        m_window.activateWindow();
        return 0;
    }

private:
    Ask m_ask;
    MainWindow& m_window;
};

// Where one drawing closes after the other, what is typed between two questions is lost. An Enter right at
// the beginning may have had an N before it, and would save what was to be thrown away.
class NoEarlyEnter final : public QObject
{
public:
    // As a child of the box it lives exactly as long as the box.
    explicit NoEarlyEnter(QMessageBox& box) : QObject(&box)
    {
        box.installEventFilter(this);
        // A focused button gets the key press before the box does, so the box's own filter would
        // come too late. Buttons added after this aren't watched: all of them must be there by
        // now.
        for (QAbstractButton* const each : box.buttons())
            each->installEventFilter(this);
    }

private:
    // True swallows the event. An Enter 100 ms after the box becomes active is dropped; an N at 50
    // ms and then an Enter at 100 ms both pass, because the N shows that the user is answering
    // this box.
    bool eventFilter(QObject* /*receiver*/, QEvent* event) override
    {
        constexpr auto early = std::chrono::milliseconds(300);
        if (event->type() == QEvent::WindowActivate)
            m_begin = Clock::now();
        if (event->type() != QEvent::KeyPress)
            return false;
        const int key = static_cast<QKeyEvent*>(event)->key();
        const bool isEnter = key == Qt::Key_Return || key == Qt::Key_Enter;
        // Once set it stays set, even if the box loses the focus and is activated again.
        m_isAnswered |= !isEnter;
        return isEnter && !m_isAnswered && Clock::now() - m_begin < early;
    }

    using Clock = std::chrono::steady_clock;
    // Counts from construction until the first activation sets it anew.
    Clock::time_point m_begin = Clock::now();
    bool m_isAnswered = false;
};

bool severalHaveChanges()
{
    int count = 0;
    // The manager hands over a new iterator, which has to be deleted here.
    const std::unique_ptr<ZrApDocumentIterator> each(zrDocManagerPtr()->newZrApDocumentIterator());
    // Each document adds 0 or 1. The cast relies on the manager's documents all being of this
    // class.
    for (; !each->done(); each->step())
        count += static_cast<const ZrApDocImpDocument*>(each->document())->hasUnsavedChanges();
    return count > 1;
}

// An answer given earlier for all drawings settles the question without a box. Otherwise the box
// asks, and an answer for all goes to the manager, where the next call finds it.
int askToSave(ZrApSaveModifiedDrawingDialogParams& question, MainWindow& window)
{
    ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
    if (const std::optional<bool> saves = documents.answerForAll())
        return *saves ? Answer::kYes : Answer::kNo;
    QMessageBox box(QMessageBox::Question, shown(thisProduct()), shown(question.prompt()),
                    QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel, &window);
    box.setDefaultButton(QMessageBox::Save);
    // Escape and closing the box count as Cancel, which ends in the default branch below.
    box.setEscapeButton(QMessageBox::Cancel);
    const bool closesAll = documents.closeAllIsImminent() != ZrApDocImpManager::kNoClose;
    // With a single changed drawing, the buttons for all would mean the same as Save and Discard.
    // This has to come before NoEarlyEnter, which looks at the buttons once.
    if (closesAll && severalHaveChanges()) {
        box.addButton(QMessageBox::SaveAll)->setText("Save &all");
        box.addButton(QMessageBox::NoToAll)->setText("D&iscard all");
    }
    if (closesAll)
        new NoEarlyEnter(box); // which belongs to it
    const int answer = runWithEarlyKeys(box);
    // Save and Discard hold for this drawing only, and Cancel leaves nothing behind for the next
    // question.
    if (answer == QMessageBox::SaveAll || answer == QMessageBox::NoToAll)
        documents.setAnswerForAll(answer == QMessageBox::SaveAll);
    switch (answer) {
    case QMessageBox::SaveAll:
    case QMessageBox::Save: return Answer::kYes;
    case QMessageBox::NoToAll:
    case QMessageBox::Discard: return Answer::kNo;
    default: return Answer::kCancelled;
    }
}

// Where NEW looks for templates; the first one that is saved finds it there.
QString templateFolder()
{
    const QString folder = shown(GetTemplateDir());
    // Makes missing parents as well, and does nothing where the folder exists.
    QDir().mkpath(folder);
    return folder;
}

// Nobody is asked while there is nothing to choose from.
int askForTemplate(ZrApNewDrawingDialogParams& question, MainWindow& window)
{
    const QDir folder(templateFolder());
    QStringList choices = folder.entryList({"*.dwt"}, QDir::Files, QDir::Name | QDir::IgnoreCase);
    // Accepted with the selected template left as it came, just as when "None" is chosen.
    if (choices.isEmpty())
        return Answer::kAccepted;
    // The first and the last entry aren't files. The code below recognizes them by their place in
    // the list, so nothing may be put before or after them.
    choices.prepend("None");
    choices.append("Another file...");
    // Only the name is looked up among the choices. With None, A.dwt, B.dwt and "Another file...",
    // a previous B.dwt preselects 2; one that isn't there gives -1, which becomes 0, "None".
    const QString before = QFileInfo(shown(question.prevTemplate())).fileName();
    bool isAccepted = false;
    const QString chosen = QInputDialog::getItem(
        &window, "New drawing", "Template", choices,
        static_cast<int>(std::max<qsizetype>(choices.indexOf(before), 0)), false, &isAccepted);
    if (!isAccepted)
        return Answer::kCancelled;
    if (chosen == choices.back()) {
        const QString file =
            QFileDialog::getOpenFileName(&window, "Template", folder.path(), "Templates (*.dwt)");
        if (file.isEmpty())
            return Answer::kCancelled;
        question.setSelectedTemplate(typed(file).c_str());
    } else if (chosen != choices[0]) {
        question.setSelectedTemplate(typed(folder.filePath(chosen)).c_str());
    }
    return Answer::kAccepted;
}

// Makes a filter as Qt writes it: the description "Drawing (*.dwg)" with the pattern *.dwg is cut
// to "Drawing" and becomes "Drawing (*.dwg)" again, with the patterns named once.
QString filterOf(const ZrApFileSelectDialogParams::FileType& type)
{
    QStringList patterns;
    for (const ZrString& pattern : type.extensions)
        patterns << shown(pattern);
    QString name = shown(type.description);
    name.truncate(name.indexOf(" (") < 0 ? name.size()
                                         : name.indexOf(" (")); // patterns that the text repeats
    const QString all = patterns.join(' ');
    // A description that is nothing but the patterns stays bare, "*.dwg" and not "*.dwg (*.dwg)".
    // hasOfferedEnding() reads both forms.
    return name == all ? all : name + " (" + all + ")";
}

// Below the list of files; not every desktop's own dialog has room for them.
void addWishes(QFileDialog& dialog, ZrApFileSelectDialogParams& question)
{
    // Null for requests that carry no such data; they get no check boxes, and the desktop's own
    // dialog isn't ruled out.
    auto* const wishes = dynamic_cast<ZrApOpenDrawingExtraData*>(question.extraData());
    if (!wishes)
        return;
    // Only the toolkit's own dialog is made of widgets with a layout, which the row below is added
    // to.
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    auto* const row = new QWidget(&dialog);
    auto* const boxes = new QHBoxLayout(row);
    boxes->setContentsMargins(0, 0, 0, 0);
    // The handlers write into the question as soon as a box is toggled, not when the dialog is
    // accepted. A box that nobody touches leaves its value as it came.
    const auto add = [&](const char* text, auto take) {
        auto* const box = new QCheckBox(text, row);
        QObject::connect(box, &QCheckBox::toggled, &dialog, take);
        boxes->addWidget(box);
    };
    add("Open read-only", [&question](bool isOn) { question.setTreatFilesReadOnly(isOn); });
    add("Select initial view", [wishes](bool isOn) { wishes->asksView = isOn; });
    add("Partial open", [wishes](bool isOn) { wishes->opensPart = isOn; });
    boxes->addStretch();
    if (auto* const grid = qobject_cast<QGridLayout*>(dialog.layout()))
        grid->addWidget(row, grid->rowCount(), 0, 1, -1); // as wide as all: the fields above keep their room
    else
        dialog.layout()->addWidget(row);
}

QString whyNotWritten(const QFileInfo& file)
{
    // path() leaves out the file's name, so this is the folder it lies in.
    const QFileInfo folder(file.path());
    // A file that exists is judged by its own permission, a new one by that of its folder. A
    // missing folder isn't writable either and gets the last of the three texts. An empty result
    // means that nothing stands in the way.
    if (file.exists() ? file.isWritable() : folder.isWritable())
        return {};
    return QString("%1 can't be written: %2.")
        .arg(file.fileName(), file.exists()     ? "you may not change that file"
                              : folder.exists() ? "you may not write in the folder " + folder.filePath()
                                                : "there is no folder " + folder.filePath());
}

bool mayReplace(const QString& file, const QFileDialog& dialog)
{
    const QString question = QString("%1 already exists.\nDo you want to replace it?");
    // The order matters: the box appears only where asking isn't waived and the file exists. No is
    // the default, so a hasty Enter keeps the old file.
    return dialog.testOption(QFileDialog::DontConfirmOverwrite) || !QFileInfo::exists(file) ||
           QMessageBox::warning(dialog.parentWidget(), dialog.windowTitle(),
                                question.arg(QFileInfo(file).fileName()), QMessageBox::Yes | QMessageBox::No,
                                QMessageBox::No) == QMessageBox::Yes;
}

bool hasOfferedEnding(const QString& file, const QFileDialog& dialog)
{
    const QStringList filters = dialog.nameFilters();
    return std::any_of(filters.begin(), filters.end(), [&](const QString& filter) {
        // Patterns stand after the last parenthesis: "Drawing (*.dwg *.dxf)" gives "*.dwg *.dxf".
        // A filter without one consists of patterns only.
        const QString patterns = filter.contains('(') ? filter.section('(', -1).remove(')') : filter;
        // The match ignores case, so "HOUSE.DWG" has the ending of "*.dwg".
        return QDir::match(patterns.split(' '), QFileInfo(file).fileName());
    });
}

// "House v1.2" becomes "House v1.2.dwg", which the dialog takes for another file: it doesn't ask. Names of
// one of the types that are offered stay as they are.
bool mayReplaceWhole(const QString& file, const QFileDialog& dialog)
{
    // A length of 1 is the bare dot: there is no default ending, hence no second name to ask
    // about.
    const QString ending = "." + dialog.defaultSuffix();
    return ending.size() == 1 || hasOfferedEnding(file, dialog) || mayReplace(file + ending, dialog);
}

// A folder whose name is typed opens, unless a drawing has that name too. The toolkit looks for such folders
// where the program was started, and takes others for files that aren't there.
class FileDialog : public QFileDialog
{
public:
    using QFileDialog::QFileDialog;

    // Where another type is chosen, the toolkit puts its ending in place of "5" in "House 1.5".
    void keepTypedName()
    {
        auto* const name = findChild<QLineEdit*>(); // none in a desktop's own dialog
        if (!name)
            return;
        // textEdited comes only from the user's typing, not from setText(). So neither the
        // toolkit's change of the name nor its restoring below counts as typed.
        QObject::connect(name, &QLineEdit::textEdited, this, [this](const QString& text) { m_typed = text; });
        // A file picked in the list replaces what was typed, which must not come back with the
        // next filter.
        QObject::connect(this, &QFileDialog::currentChanged, this, [this] { m_typed.clear(); });
        // "House 1.5" has none of the offered endings and is put back as typed. "House.dwg" has
        // one, so there the toolkit may exchange the ending for that of the new type.
        QObject::connect(this, &QFileDialog::filterSelected, this, [this, name] {
            if (!m_typed.isEmpty() && !hasOfferedEnding(m_typed, *this))
                name->setText(m_typed);
        });
    }
    // A name that accept() took as a whole goes first, since selectedFiles() would take it apart
    // at its quotes.
    QStringList files() const { return m_quoted.isEmpty() ? selectedFiles() : QStringList(m_quoted); }

protected:
    // Ends in one of three ways: a name with quotes that means one file closes the dialog at once,
    // a typed folder is opened and the dialog stays, and all else is left to the toolkit.
    void accept() override
    {
        auto* const name = findChild<QLineEdit*>(); // none in a desktop's own dialog
        m_quoted = name && name->text().contains('"') ? wholeName(name->text()) : QString();
        // The way out below skips the toolkit's checks, its question about replacing among them,
        // so that is asked here. After a No the dialog stays open.
        if (!m_quoted.isEmpty() && acceptMode() == AcceptSave && !mayReplace(m_quoted, *this))
            return;
        // Calls QDialog on purpose: QFileDialog::accept() would read the quotes as a list of
        // files.
        if (!m_quoted.isEmpty())
            return QDialog::accept();
        // An empty name would give the current folder itself, which would then pass for one that
        // was typed.
        const QString place =
            name && !name->text().isEmpty() ? directory().filePath(name->text()) : QString();
        // "Plans" opens as a folder, but if "Plans.dwg" lies beside it, the toolkit gets the name
        // and can take the drawing.
        if (acceptMode() != AcceptOpen || !QFileInfo(place).isDir() ||
            QFileInfo::exists(place + "." + defaultSuffix()))
            return QFileDialog::accept();
        // The name line exists here: without it the place is empty and no folder. Clearing it
        // makes room for the name of a file in the new folder.
        setDirectory(place);
        name->clear();
    }

private:
    // Inch marks and quotes belong to it, though the toolkit takes them for a list of files. Empty: they are
    // one, or stand round the whole name.
    QString wholeName(const QString& text) const
    {
        const QString file = directory().filePath(text), ending = "." + defaultSuffix();
        // Without a default ending nothing is added. Otherwise Pipe 3" becomes Pipe 3".dwg, while
        // a name that ends in .dwg or .DWG stays.
        const bool hasEnding = ending.size() == 1 || file.endsWith(ending, Qt::CaseInsensitive);
        const QString whole = hasEnding ? file : file + ending;
        // Exactly two quotes, at both ends, are the usual way to put a name in quotes and not a
        // part of it.
        const bool isEnclosed = text.count('"') == 2 && text.startsWith('"') && text.endsWith('"');
        // When saving, Pipe 3" is taken though no such file exists yet. When opening, only a file
        // that exists counts, so a list such as "A.dwg" "B.dwg" falls through to an empty result
        // and the toolkit splits it.
        if (QFileInfo::exists(whole) || (acceptMode() == AcceptSave && !isEnclosed))
            return whole;
        // The last try is the name without the added ending, for files that have another ending or
        // none.
        return QFileInfo(file).isFile() ? file : QString();
    }

    QString m_typed, m_quoted;
};

// Asks again, with what was typed, until the file can be written.
bool isChosen(FileDialog& dialog, bool saves, MainWindow& window)
{
    QString typed = window.takeTypedAhead(); // the name
    // Only the first round gets the keys typed ahead; exchange() leaves an empty string for the
    // later ones, so they aren't entered twice. A dialog that is accepted without a file counts as
    // cancelled.
    while (runWithEarlyKeys(dialog, std::exchange(typed, {})) == QDialog::Accepted &&
           !dialog.files().isEmpty()) {
        // Looking at the first file is enough: only saving needs the check, and then the dialog
        // gives a single name.
        const QString file = dialog.files()[0], reason = saves ? whyNotWritten(QFileInfo(file)) : "";
        // Comes before the question about replacing, so nobody agrees to replace a file that can't
        // be written. After the warning, or a No, the loop shows the dialog again.
        if (!reason.isEmpty())
            QMessageBox::warning(&window, dialog.windowTitle(), reason);
        else if (!saves || mayReplaceWhole(file, dialog))
            return true;
    }
    return false;
}

// Whoever opens something knows its name and place, not always its kind. Empty: the first kind has them all.
QString filterOfAll(const ZrArray<ZrApFileSelectDialogParams::FileType>& types)
{
    // A single kind needs no sum, and a first kind with several patterns is taken to be the sum
    // already.
    if (types.length() < 2 || types[0].extensions.length() > 1)
        return {};
    QStringList patterns;
    for (const auto& type : types)
        for (const ZrString& pattern : type.extensions)
            patterns << shown(pattern);
    // Several kinds may share a pattern: *.dwg, *.dwg and *.dxf give "All of these (*.dwg *.dxf)".
    patterns.removeDuplicates();
    return "All of these (" + patterns.join(' ') + ")";
}

// The first kind that matches wins, so of two kinds with *.dwg the earlier one is reported. 0 also
// stands for a file that matches none.
int typeOf(const QString& file, const ZrArray<ZrApFileSelectDialogParams::FileType>& types)
{
    for (int i = 0; i < types.length(); ++i)
        for (const ZrString& pattern : types[i].extensions)
            if (QDir::match(shown(pattern), QFileInfo(file).fileName()))
                return i;
    return 0;
}

int askForFile(ZrApFileSelectDialogParams& question, MainWindow& window)
{
    const bool saves = question.flags() & FileRequest::ForSaving;
    FileDialog dialog(&window, shown(question.dialogCaption()), shown(question.filePath()));
    dialog.setAcceptMode(saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    constexpr QSize usual(800, 480);
    // At most nine tenths of the free screen: where 800 by 600 are free, the limit is 720 by 540
    // and the dialog gets 720 by 480.
    dialog.resize(usual.boundedTo(window.screen()->availableSize() * 9 / 10));
    dialog.setFileMode(saves                                          ? QFileDialog::AnyFile
                       : question.flags() & FileRequest::SeveralFiles ? QFileDialog::ExistingFiles
                                                                      : QFileDialog::ExistingFile);
    // mayReplace() reads this option back, so it silences the questions asked here as well as the
    // toolkit's.
    dialog.setOption(QFileDialog::DontConfirmOverwrite, question.flags() & FileRequest::ReplacesUnasked);
    QStringList filters;
    for (const auto& type : question.fileTypes())
        filters << filterOf(type);
    // Only for opening: what is saved needs one definite kind.
    const QString all = saves ? QString() : filterOfAll(question.fileTypes());
    // The sum is put in front for the dialog only. Positions in `filters` must stay those in
    // fileTypes(), as the index that goes back is read from them.
    dialog.setNameFilters(all.isEmpty() ? filters : QStringList(all) + filters);
    const auto followFilter = [&](const QString& filter) {
        // The sum takes its ending from the first kind. An unknown filter gives -1 and changes
        // nothing.
        const auto at = filter == all ? 0 : filters.indexOf(filter);
        if (at < 0 || question.fileTypes()[static_cast<int>(at)].extensions.length() == 0)
            return;
        // "*.dwg" gives "dwg". "*.*" gives "*", which is no ending to append, so the default is
        // cleared.
        const QString suffix =
            shown(question.fileTypes()[static_cast<int>(at)].extensions[0]).section('.', -1);
        dialog.setDefaultSuffix(suffix.contains('*') ? QString() : suffix);
        if (saves && suffix == "dwt") // where NEW looks for them
            dialog.setDirectory(templateFolder());
    };
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, followFilter);
    dialog.keepTypedName();
    const int wanted = question.fileTypeIndex();
    if (!filters.isEmpty()) {
        // An index out of range falls back to the first filter shown, which is the sum where there
        // is one.
        dialog.selectNameFilter(wanted >= 0 && wanted < filters.size() ? filters[wanted]
                                                                       : dialog.nameFilters()[0]);
        // The signal comes only when the user picks a filter, so the ending for the first one has
        // to be set by hand.
        followFilter(dialog.selectedNameFilter());
    }
    if (!question.initialFileName().empty())
        dialog.selectFile(shown(question.initialFileName()));
    // Read after followFilter(), which may have moved to the templates' folder. Later it tells
    // whether the user went elsewhere.
    const QDir first = dialog.directory();
    addWishes(dialog, question);
    if (auto* const list = dialog.findChild<QTreeView*>()) { // none in a desktop's own dialog
        constexpr int kind = 2; // in the desktop's words, which don't fit these files
        list->hideColumn(kind);
        list->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    }
    if (!isChosen(dialog, saves, window))
        return Answer::kCancelled;

    ZrArray<ZrString> files;
    const auto* const name = dialog.findChild<QLineEdit*>(); // none in a desktop's own dialog
    // A path typed in full names its folder, even if that is the one the dialog began in, and is
    // kept.
    const bool isWholePath = name && QDir::isAbsolutePath(name->text());
    for (const QString& file : dialog.files()) {
        // A template whose folder nobody has chosen goes where NEW finds it.
        const bool isForNew = saves && !isWholePath && file.endsWith(".dwt", Qt::CaseInsensitive) &&
                              dialog.directory() == first && QFileInfo(file).dir() == first;
        files.append(typed(isForNew ? QDir(templateFolder()).filePath(QFileInfo(file).fileName()) : file));
    }
    // There is at least one file: isChosen() doesn't return true without.
    question.setFilePath(files[0]);
    question.setSelectedFiles(files);
    const QString filter = dialog.selectedNameFilter();
    // Under the sum the ending decides: with the kinds *.dwg and *.dxf, "plan.dxf" gives 1.
    // Otherwise the filter's own position is the index.
    question.setFileTypeIndex(filter == all ? typeOf(dialog.files()[0], question.fileTypes())
                                            : static_cast<int>(filters.indexOf(filter)));
    return Answer::kAccepted;
}

int askColour(ZrApColorDialogParams& question, MainWindow& window)
{
    const auto chosen = chooseColour(ZrCmColor::fromIndex(static_cast<short>(question.color())),
                                     {.byLayer = question.metaAllowed()}, window);
    if (!chosen)
        return Answer::kCancelled;
    // This request knows numbered colours only, so the choice goes back as its index;
    // askTrueColour() returns the whole colour.
    question.color() = chosen->colorIndex();
    return Answer::kAccepted;
}

int askTrueColour(ZrApTrueColorDialogParams& question, MainWindow& window)
{
    // Colours beyond the numbered ones are offered only if the request includes the tab for true
    // colours.
    const auto chosen = chooseColour(
        question.color(),
        {.byLayer = question.metaAllowed(), .others = (question.tabs() & ZrCm::kTrueColorTab) != 0}, window);
    if (!chosen)
        return Answer::kCancelled;
    question.color() = *chosen;
    return Answer::kAccepted;
}

int askLayer(ZrApLayerPickerDialogParams& question, MainWindow& window)
{
    QStringList names;
    for (const wchar_t* name : question.getLayersName())
        names << shown(ZrString(name));
    bool isAccepted = false;
    const QString chosen = QInputDialog::getItem(&window, "Layer", "Layer", names, 0, false, &isAccepted);
    question.setSelectedLayerName(typed(chosen).c_str());
    // Without layers there is nothing to choose and the text is empty, which counts as cancelled
    // even after OK.
    return isAccepted && !chosen.isEmpty() ? Answer::kAccepted : Answer::kCancelled;
}

int askFont(ZrApFontSelectDialogParams& question, MainWindow& window)
{
    const QString text =
        QString("The font %1 is missing. Take another one:").arg(shown(ZrString(question.unfoundFont())));
    // Where findABigFontALT() is set, only *.shx files are offered.
    const QString chosen = QFileDialog::getOpenFileName(
        &window, text, shown(ZrString(question.getSelectedFont())),
        question.findABigFontALT() ? "Fonts (*.shx)" : "Fonts (*.shx *.ttf *.otf)");
    question.setSelectedFont(typed(chosen).c_str());
    return chosen.isEmpty() ? Answer::kCancelled : Answer::kAccepted;
}

int askAboutTemplate(ZrApTemplateDescDialogParams& question, MainWindow& window)
{
    QDialog dialog(&window);
    dialog.setWindowTitle("Template options");
    auto* const form = new QFormLayout(&dialog);
    auto* const description = new QLineEdit(shown(question.getTemplateDesc()), &dialog);
    auto* const units = new QComboBox(&dialog);
    // The row is used as the value of getMeasure() and setMeasure(), so the order must stay: 0 is
    // English, 1 is Metric.
    units->addItems({"English", "Metric"}); // as -PLOT has it
    units->setCurrentIndex(question.getMeasure());
    form->addRow("Description", description);
    form->addRow("Units", units);
    if (!isFilledIn(dialog, *form))
        return Answer::kCancelled;
    question.setTemplateDesc(typed(description->text()));
    question.setMeasure(units->currentIndex());
    return Answer::kAccepted;
}

int askLayouts(ZrApLayoutFromTemplateDialogParams& question, MainWindow& window)
{
    QDialog dialog(&window);
    dialog.setWindowTitle("Insert layouts");
    auto* const form = new QFormLayout(&dialog);
    auto* const list = new QListWidget(&dialog);
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    for (const ZrString& name : question.importList())
        list->addItem(shown(name));
    // With the first row selected, an immediate OK inserts one layout rather than none.
    list->setCurrentRow(0);
    form->addRow(list);
    if (!isFilledIn(dialog, *form))
        return Answer::kCancelled;
    // Adds to what the question's list already holds and doesn't empty it first.
    for (const QListWidgetItem* each : list->selectedItems())
        question.layoutsToInsert().append(typed(each->text()));
    return Answer::kAccepted;
}

int askFirstView(ZrApDwgInitialViewDialogParams& question, MainWindow& window)
{
    QStringList names;
    for (const ZrString& name : question.viewNames())
        names << shown(name);
    bool isAccepted = false;
    const QString chosen =
        QInputDialog::getItem(&window, "Select initial view", "View", names, 0, false, &isAccepted);
    // `names` keeps the order of viewNames(), so the position is valid there too; -1 if the text
    // isn't among them.
    question.setInitialViewIndex(static_cast<int>(names.indexOf(chosen)));
    return isAccepted ? Answer::kAccepted : Answer::kCancelled;
}

QWidget* allOrNone(QListWidget& list)
{
    auto* const both = new QWidget(list.parentWidget());
    auto* const row = new QHBoxLayout(both);
    row->setContentsMargins(0, 0, 0, 0);
    for (const auto& [text, state] : {std::pair("Select all", Qt::Checked), {"Clear all", Qt::Unchecked}}) {
        auto* const button = new QPushButton(text, both);
        // In a dialog, Enter would otherwise press this button when it has the focus, instead of
        // OK.
        button->setAutoDefault(false);
        // The list is the context of the connection, which ends with it. The state is copied,
        // because the loop's variable is gone by the time of a click.
        QObject::connect(button, &QPushButton::clicked, &list, [&list, state = state] {
            for (int i = 0; i < list.count(); ++i)
                list.item(i)->setCheckState(state);
        });
        row->addWidget(button);
    }
    row->addStretch();
    return both;
}

// What is loaded of a drawing: everything where a view shows it, on the layers that are marked.
int askPart(ZrApPartialOpenDialogParamsBase& question, MainWindow& window, QCheckBox* more = nullptr)
{
    QDialog dialog(&window);
    dialog.setWindowTitle("Partial open");
    auto* const form = new QFormLayout(&dialog);
    auto* const views = new QComboBox(&dialog);
    views->addItem("Extents");
    auto* const layers = new QListWidget(&dialog);
    const auto forEach = [&](SymUtil::symEnumType kind, const auto& take) {
        for (SymUtil::Iterator each(kind, question.database(), SymUtil::Iterator::kPattern, L"*");
             !each.done(); each.step())
            take(each);
    };
    // Runs parallel to the box of views: entry 0 is the null id for "Extents", and each view adds
    // one to both. The box must therefore never be sorted.
    std::vector<ZrDbObjectId> viewIds{{}};
    forEach(SymUtil::kView, [&](const SymUtil::Iterator& view) {
        views->addItem(shown(view.recordName()));
        viewIds.push_back(view.getRecordId());
    });
    forEach(SymUtil::kLayer, [&](const SymUtil::Iterator& layer) {
        auto* const item = new QListWidgetItem(shown(layer.recordName()), layers);
        // Setting a state is also what gives the item its check box.
        item->setCheckState(Qt::Checked);
    });
    // Sorting does no harm here, unlike with the views: layers are passed on by name, not by
    // position.
    layers->sortItems();
    form->addRow("View", views);
    form->addRow("Layers", layers);
    form->addRow(QString(), allOrNone(*layers));
    if (more)
        form->addRow(more);
    if (!isFilledIn(dialog, *form))
        return Answer::kCancelled;
    *question.viewId() = viewIds[static_cast<std::size_t>(views->currentIndex())];
    for (int i = 0; i < layers->count(); ++i)
        if (layers->item(i)->checkState() == Qt::Checked)
            question.layerFilter()->add(typed(layers->item(i)->text()));
    // Compares numbers: with 12 layers and a filter that came in empty, 12 marked ones mean all,
    // 11 don't.
    question.setLoadAllLayers(question.layerFilter()->layerCount() == layers->count());
    return Answer::kAccepted;
}

int askPartToOpen(ZrApPartialOpenDialogParams& question, MainWindow& window)
{
    // Made without a parent: the form in askPart() takes it into its dialog, which deletes it on
    // return. It must not be used after that.
    auto* const unloads = new QCheckBox("Unload references");
    QObject::connect(unloads, &QCheckBox::toggled, unloads,
                     [&](bool isOn) { question.setUnloadXrefs(isOn); });
    return askPart(question, window, unloads);
}

int askPartToLoad(ZrApPartialLoadDialogParams& question, MainWindow& window)
{
    return askPart(question, window);
}

// Asks nothing and doesn't wait. The new progress dialog is handed over through the question, and
// no pointer to it is kept here.
int showPlotProgress(ZrApCreatePlotProgressDialogParams& question, MainWindow& window)
{
    question.setPlotProgressDialog(new PlotProgress(window, window.canvas()));
    return Answer::kAccepted;
}

// Each entry carries its weight as data, and callers read that rather than the row, since the rows
// shift with the three entries at the top.
QComboBox* weightBox(ZrDb::LineWeight now, bool offersByLayer, QWidget* parent)
{
    auto* const box = new QComboBox(parent);
    if (offersByLayer) {
        box->addItem("ByLayer", int{ZrDb::kWidthByLayer});
        box->addItem("ByBlock", int{ZrDb::kWidthByBlock});
        box->addItem("Default", int{ZrDb::kDefaultWidth});
    }
    // Tries every hundredth of a millimetre and keeps the valid weights: 25 is shown as "0.25 mm".
    for (int hundredths = 0; hundredths <= ZrDb::kWidth211; ++hundredths)
        if (zrgiIsValidLineWeight(hundredths))
            box->addItem(QString::number(hundredths / 100.0, 'f', 2) + " mm", hundredths);
    // A weight that isn't offered gives -1, which becomes the first entry.
    box->setCurrentIndex(std::max(box->findData(int{now}), 0));
    return box;
}

int askBoundary(ZrApBoundaryDialogParams&, MainWindow& window)
{
    QDialog dialog(&window);
    dialog.setWindowTitle("Boundary");
    auto* const form = new QFormLayout(&dialog);
    auto* const type = new QComboBox(&dialog);
    type->addItems({"Region", "Polyline"}); // as HPBOUND counts them
    // The comparison turns any value but 0 into row 1, "Polyline".
    type->setCurrentIndex(getSysVarInt(L"HPBOUND") != 0);
    auto* const islands = new QCheckBox("Detect islands", &dialog);
    islands->setChecked(getSysVarInt(L"HPISLANDDETECTIONMODE") != 0);
    LengthLine* const gap = addLength(*form, "Gap tolerance", getSysVarReal(L"HPGAPTOL"));
    gap->limit(0);
    // addLength() has already put its row into the form, so these two are inserted above it: type,
    // islands, gap, and then the hint.
    form->insertRow(0, "Object type", type);
    form->insertRow(1, islands);
    form->addRow(new QLabel("OK, and then click inside the areas.", &dialog));
    if (!isFilledIn(dialog, *form))
        return Answer::kCancelled;
    // The variables are set only after OK, so cancelling leaves them as they were.
    setSysVarInt(L"HPBOUND", type->currentIndex());
    setSysVarInt(L"HPISLANDDETECTIONMODE", islands->isChecked());
    setSysVarReal(L"HPGAPTOL", gap->value());
    return Answer::kAccepted;
}

// Shows the numbered colour that a setting names, and lets the user choose another one.
QPushButton* colourButton(short& index, QWidget* parent)
{
    // The button keeps a reference to the index and writes each choice there at once. The variable
    // must exist as long as the button can be clicked.
    auto* const button = new QPushButton(parent);
    button->setAutoDefault(false);
    const auto show = [&index, button] {
        button->setText(shown(ZrCmColor::fromIndex(index).colorNameForDisplay()));
    };
    show();
    QObject::connect(button, &QPushButton::clicked, button, [=, &index] {
        if (const auto chosen = chooseColour(ZrCmColor::fromIndex(index), {}, *button->window()))
            index = static_cast<short>(chosen->colorIndex());
        show();
    });
    return button;
}

int askUcsIcon(ZrApUcsIconDialogParams& question, MainWindow& window)
{
    constexpr int leastSize = 5, greatestSize = 95, greatestWidth = 3;
    QDialog dialog(&window);
    dialog.setWindowTitle("UCS Icon");
    auto* const form = new QFormLayout(&dialog);
    auto* const style = new QComboBox(&dialog);
    style->addItems({"2D", "3D"});
    style->setCurrentIndex(prefs().UcsIcon3d);
    auto* const size = new QSpinBox(&dialog);
    // The range comes before the value, which a spin box forces into the range it has at that
    // moment: a stored 120 is shown as 95.
    size->setRange(leastSize, greatestSize);
    size->setValue(prefs().UcsIconSize);
    auto* const width = new QSpinBox(&dialog);
    width->setRange(1, greatestWidth);
    width->setValue(prefs().UcsIconLineWidth);
    // The colour buttons change these copies, so the preferences stay untouched if the dialog is
    // cancelled.
    short inModel = prefs().UcsIconActiveColor, onSheets = prefs().UcsIconNonActiveColor;
    form->addRow("Style", style);
    form->addRow("Size", size);
    form->addRow("Line width", width);
    form->addRow("Color in the model", colourButton(inModel, &dialog));
    form->addRow("Color on layouts", colourButton(onSheets, &dialog));
    if (!isFilledIn(dialog, *form))
        return Answer::kCancelled;
    prefs().UcsIcon3d = static_cast<short>(style->currentIndex());
    prefs().UcsIconSize = static_cast<short>(size->value());
    prefs().UcsIconLineWidth = static_cast<short>(width->value());
    prefs().UcsIconActiveColor = inModel;
    prefs().UcsIconNonActiveColor = onSheets;
    // Tells whoever asked that the icons on screen no longer match the preferences.
    question.setRedrawIcons(true);
    return Answer::kAccepted;
}

int askLineWeight(ZrApLineWeightDialogParams& question, MainWindow& window)
{
    QDialog dialog(&window);
    dialog.setWindowTitle("Lineweight");
    auto* const form = new QFormLayout(&dialog);
    auto* const weight = weightBox(question.lineWeight(), true, &dialog);
    // ByLayer, ByBlock and Default are left out here, as the default itself has to be a definite
    // width.
    auto* const usual = weightBox(question.lineWeightDefault(), false, &dialog);
    auto* const isShown = new QCheckBox("Display lineweights", &dialog);
    isShown->setChecked(question.lineWeightDisplay());
    form->addRow("New objects", weight);
    form->addRow("Default", usual);
    form->addRow(isShown);
    if (!isFilledIn(dialog, *form))
        return Answer::kCancelled;
    question.setLineWeight(static_cast<ZrDb::LineWeight>(weight->currentData().toInt()));
    question.setLineWeightDefault(static_cast<ZrDb::LineWeight>(usual->currentData().toInt()));
    question.setLineWeightDisplay(isShown->isChecked());
    return Answer::kAccepted;
}

} // namespace

template <class Kind, class Question> void Dialogs::serve(int (*ask)(Question& question, MainWindow& window))
{
    // setHost() gets a plain pointer. The shared pointer copied into the undo function is what
    // keeps the host alive after this returns.
    auto dialog = std::make_shared<Dialog<Question>>(ask, m_window);
    Kind::instance()->setHost(dialog.get());
    m_undo.push_back([dialog] { Kind::instance()->setHost(nullptr); });
}

// Question follows from the function's signature; only the kind is written out. The compiler
// doesn't check that the two belong together, so take care when adding a line.
Dialogs::Dialogs(MainWindow& window) : m_window(window)
{
    serve<ZrApHostDialogSaveModifiedDrawing>(askToSave);
    serve<ZrApHostDialogFileSelect>(askForFile);
    serve<ZrApHostDialogNewDrawing>(askForTemplate);
    serve<ZrApHostDialogColor>(askColour);
    serve<ZrApHostDialogTrueColor>(askTrueColour);
    serve<ZrApHostDialogLineweight>(askLineWeight);
    serve<ZrApHostDialogBoundary>(askBoundary);
    serve<ZrApHostDialogUcsIcon>(askUcsIcon);
    serve<ZrApHostDialogResetSysvarMonitor>(askWatchedVariables);
    serve<ZrApHostDialogLayerPicker>(askLayer);
    serve<ZrApHostDialogFontSelect>(askFont);
    serve<ZrApHostDialogCreatePlotProgress>(showPlotProgress);
    serve<ZrApHostDialogPlot>(askPlot);
    serve<ZrApHostDialogLoftSettings>(askLoftSettings);
    serve<ZrApHostDialogViewports>(askTiles);
    serve<ZrApHostDialogTemplateDesc>(askAboutTemplate);
    serve<ZrApHostDialogLayoutFromTemplate>(askLayouts);
    serve<ZrApHostDialogDwgInitialView>(askFirstView);
    serve<ZrApHostDialogPartialOpen>(askPartToOpen);
    serve<ZrApHostDialogPartialLoad>(askPartToLoad);
}

// The hosts belong to the functions in m_undo, and members are destroyed only after this body. So
// each kind lets go of its host while that still exists.
Dialogs::~Dialogs()
{
    for (const auto& undo : m_undo)
        undo();
}
