/*
 * Leads the user through the misspelt words of a selection, a space or the sheets.
 * StartSpellCheck() gathers the addresses of the texts once, and each further call goes on from
 * m_at to the next word that needs an answer. The text in hand is a detached copy, m_copy, on
 * which the text editor searches and replaces; changeWord() writes its contents back.
 * ImplSpellCheck() carries out an answer and records it as a step, which Undo() can reverse.
 * CancelCurrentCmd() saves attached drawings, restores layers and sheet, and empties the lists.
 */
#include "spellcheck/ZrTextSpellingSearch.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "database/annotative_objects.h"
#include "database/dynamic_blocks.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/text_editing.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbSpace.h"
#include "display/display_queue.h"
#include "layouts/CZrLayoutManager.h"
#include "pal/View.h"
#include "questions/questions.h"
#include "selected/locked_layers.h"
#include "selection/pick_first.h"
#include "selection/ZrQueryEntity.h"
#include "spellcheck/ZrImpSpeller.h"
#include "ui/QnHostTaskDialog.h"
#include "viewports/annotation_scale.h"

using Said = TextSearchControl;

// Each time anew: the user may choose another language or dictionary while he is asked about a word.
static ZrImpSpeller* speller()
{
    return currentSpeller(IfMissing::BeQuiet);
}

void ZrTextSpellingSearch::SetSearchSettings(const SpellSettings& settings)
{
    // Only a change in which texts are checked needs a new list. Switching references on alters
    // bit 4, which is in allTexts (7); switching IgnoresNumbers alters 16, which isn't and only
    // affects how words are judged.
    const bool wantsOtherTexts = (m_settings.flags ^ settings.flags) & SpellSettings::allTexts;
    m_settings = settings;
    if (speller())
        speller()->SetOptions(settings);
    if (m_isActive && wantsOtherTexts)
        gatherAnew();
}

// --- Which texts ---

void ZrTextSpellingSearch::gather(Scope scope)
{
    // Kept for gatherAnew(), which has to search the same scope again.
    m_scope = scope;
    if (scope == CurrentSelection) {
        for (const ZrDbObjectId id : m_picked)
            addTextsOf(id);
    } else if (scope == CurrentSpace) {
        addTextsIn(workedSpaceId());
    } else { // sheets are blocks, too
        // Other blocks aren't listed here; their texts are found through the references that show
        // them.
        for (SymUtil::Iterator each(SymUtil::kBlock, curDwg, SymUtil::Iterator::kPattern, L"*"); !each.done();
             each.step())
            if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(each.getRecordId());
                block && block->isLayout())
                addTextsIn(each.getRecordId());
    }
}

void ZrTextSpellingSearch::gatherAnew()
{
    const auto isOfDrawing = [](const SearchedText& text) { return text.object.database() == curDwg; };
    // m_at may stand behind the last text once the search has come to its end.
    auto next = m_texts.begin() + static_cast<std::ptrdiff_t>(std::min(m_at, m_texts.size()));
    const ZrDbObjectId shown = next == m_texts.end() ? ZrDbObjectId() : next->object;
    // Texts up to and including the object in hand are kept. If m_at is 2 and entries 2 to 5 are
    // cells of one table, the erasing starts at 6 and the table isn't torn apart.
    next = std::find_if(next, m_texts.end(), // behind the last cell of a table
                        [&](const SearchedText& each) { return each.object != shown; });
    m_texts.erase(next, m_texts.end());
    m_entered.clear();
    m_gathered.clear();
    // The walk below meets the kept objects again, and this stops it from appending them twice.
    for (const SearchedText& each : m_texts)
        m_passed.insert(each.object);
    // Kept texts hold ids of objects, and those in an attached drawing might not outlast its
    // reload.
    if (m_settings.has(SpellSettings::ChecksReferences) && std::ranges::all_of(m_texts, isOfDrawing))
        AttachedTexts::reloadChanged();
    gather(m_scope);
    // A count above zero means that the user has already chosen to leave locked layers out, so he
    // isn't asked again. If he turns the question down, they are left out as well, and the check
    // goes on with the rest.
    if (m_locked > 0 || !askAboutLockedLayers())
        leaveOutLocked();
}

// Annotations that lack the scale in use are hidden.
static bool isShownAtScale(const ZrDbEntity& entity)
{
    const std::unique_ptr<ZrDbAnnotationScale> scale = curDwg->cannoscale();
    const auto* const contexts = ZrDbObjectContextInterface::of(&entity);
    // A text is hidden only if it belongs to this drawing, is annotative and has a list of scales
    // without the current one. In doubt it is shown, and so are texts of attached drawings.
    return entity.database() != curDwg || annotationsAreAllVisible() || !zrdbIsAnnotative(&entity) ||
           !scale || !contexts || contexts->hasContext(&entity, *scale);
}

void ZrTextSpellingSearch::addTextsIn(ZrDbObjectId block, const ZrDbObjectIdArray& hidden)
{
    if (const ZrDbSpace* const space = zrdbSpaceOf(block))
        for (ZrDbStub* each = space->first(); each; each = ZrDbSpace::next(each, true))
            if (!hidden.contains(ZrDbObjectId(each)))
                addTextsOf(ZrDbObjectId(each));
}

// What the user sees there. A block is looked through once, or once for each of its states that is seen.
void ZrTextSpellingSearch::addTextsShownBy(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(reference ? reference->layerId() : ZrDbObjectId());
    // The cells of a table have been gathered already, though it is a reference, too. A frozen
    // layer hides what the block contains; one that is merely off doesn't, so only freezing is
    // tested here.
    if (!reference || ZrDbTable::cast(reference.object()) || (layer && layer->isFrozen()))
        return;
    // References can point to different blocks made from one original. Going by the original lets
    // them share one entry for the same state.
    const ZrDbObjectId shown =
        ZrDbBlockRepresentation::originalBlockTableRecord(reference->blockTableRecord());
    const ZrString state = ZrDbBlockRefContext(*reference).visibilityState();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(shown);
    // The pair is entered before the walk, so a second visit, even from within the block, ends
    // here.
    if (!block || !m_entered.emplace(shown, state).second)
        return;
    // Of an attached drawing only the model space is walked, and only if the user wants references
    // checked.
    if (block->isFromExternalReference() || block->isFromOverlayReference()) {
        const ZrDbDatabase* const attached = block->xrefDatabase();
        if (attached && m_settings.has(SpellSettings::ChecksReferences))
            addTextsIn(attached->modelSpaceId());
        return;
    }
    const ZrDbObjectPointer<ZrDbEvalGraph> graph(ZrDbEvalGraph::ofBlock(shown));
    if (graph)
        for (const ZrDbEvalGraph::VisibilityState& each : graph->visibilityStates())
            if (each.name == state)
                return addTextsIn(shown, each.hidden);
    // Reached without visibility states, or if none bears the name found: nothing is hidden then.
    addTextsIn(shown);
}

void ZrTextSpellingSearch::addTextsOf(ZrDbObjectId id)
{
    if (!m_gathered.insert(id).second)
        return; // it is seen in another state, too
    std::vector<SearchedText> texts;
    TextSearchUtil::appendTextsOf(id, texts);
    for (const SearchedText& text : texts) {
        // An attribute may lie on another layer than its reference, so the layer is asked of the
        // text's own object.
        const ZrDbObjectPointer<ZrDbEntity> entity(text.object);
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity->layerId());
        if (isWanted(text) && !m_passed.contains(text.object) &&
            !(layer && (layer->isOff() || layer->isFrozen())) && isShownAtScale(*entity))
            m_texts.push_back(text);
    }
    // Done even if no text was added above, since a reference without attributes may still show a
    // block full of texts.
    addTextsShownBy(id);
}

static ZrDbObjectId lockedLayerOf(ZrDbObjectId id) // of this drawing. Null: none is
{
    // Locks in attached drawings don't count here.
    if (id.database() != curDwg)
        return {};
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    return entity ? lockedLayerOf(*entity) : ZrDbObjectId();
}

static void setLocked(ZrDbObjectId id, bool isLocked)
{
    if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id, ZrDb::kForWrite); layer)
        layer->setIsLocked(isLocked);
}

void ZrTextSpellingSearch::leaveOutLocked()
{
    // The number left out also tells gatherAnew() how the user has decided.
    m_locked = static_cast<int>(std::erase_if(
        m_texts, [](const SearchedText& text) { return !lockedLayerOf(text.object).isNull(); }));
}

bool ZrTextSpellingSearch::askAboutLockedLayers()
{
    // The first answer drops the texts on locked layers, the second unlocks the layers for good,
    // the third until CancelCurrentCmd(). Anything else gives false, and the caller decides what
    // becomes of the check.
    constexpr int leavesOut = 1001, unlocks = 1002, unlocksMeanwhile = 1003;
    // A set, since many texts may lie on one layer.
    std::set<ZrDbObjectId> layers;
    for (const SearchedText& text : m_texts)
        if (const ZrDbObjectId layer = lockedLayerOf(text.object); !layer.isNull())
            layers.insert(layer);
    QnHostTaskDialog dialog;
    if (layers.empty() ||
        !dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"SpellerCheck.LayersLocked"))
        return true;
    dialog.setUnanswered(leavesOut);
    const int answer = dialog.showDialog({});
    if (answer == leavesOut) {
        leaveOutLocked();
    } else if (answer == unlocks || answer == unlocksMeanwhile) {
        for (const ZrDbObjectId layer : layers)
            setLocked(layer, false);
        if (answer == unlocksMeanwhile)
            m_unlocked = std::move(layers);
    } else {
        return false;
    }
    return true;
}

bool ZrTextSpellingSearch::isWanted(const SearchedText& text) const
{
    const ZrRxClass* const kind = text.object.objectClass();
    const auto is = [&](const ZrRxClass* wanted) { return kind && kind->isDerivedFrom(wanted); };
    // A definition marks an attribute of a block in a table cell, whose object is the table and
    // not an attribute.
    if (is(ZrDbAttribute::desc()) || !text.definition.isNull())
        return m_settings.has(SpellSettings::ChecksAttributes);
    return (!is(ZrDbDimension::desc()) && !is(ZrDbMLeader::desc())) ||
           m_settings.has(SpellSettings::ChecksDimensions);
}

// --- Words ---

void ZrTextSpellingSearch::StartSpellCheck(Scope scope)
{
    // The one place that reports a missing dictionary; the calls that follow ask quietly.
    if (!m_dialog || !currentSpeller(IfMissing::Tell))
        return;
    // While a check is active, a further call only looks for the next word and its scope has no
    // effect.
    if (!m_isActive) {
        // Ends what is left of an earlier check, whose texts and steps stay after its last word so
        // that Undo() still works.
        CancelCurrentCmd();
        // Stored because the selection itself is cleared next, and gatherAnew() may need it later.
        m_picked = ZrQueryEntity().DoImplied(QueryFlag::TopLevel, 0).ids();
        if (scope == CurrentSelection)
            pickedFirst().clear();
        // Comes before the gathering, so that the ids collected are those of the reloaded
        // drawings.
        if (m_settings.has(SpellSettings::ChecksReferences))
            AttachedTexts::reloadChanged();
        gather(scope);
        m_sheet = m_sheetBefore = CZrLayoutManager::instance()->getActiveLayoutBTRId();
        // With an empty list findWord() fails at once, and the dialog is told that the search is
        // done.
        if (!askAboutLockedLayers())
            m_texts.clear();
        m_isActive = true;
    }
    if (!findWord()) {
        m_isActive = false;
        m_dialog->SearchDone();
        return;
    }
    m_dialog->ShowWord(m_control.word);
    m_dialog->ShowSuggestions(m_control.suggestions);
    // There is a place to show only if the text lies in the space now on the screen.
    if (m_control.graphics)
        m_dialog->PlaceWord(m_control.matchRect);
}

// The next one about which the user has to say something. False: there is none any more.
bool ZrTextSpellingSearch::findWord()
{
    for (; m_at < m_texts.size(); ++m_at) {
        // Stays with one text as long as the editor finds words in it. The copy remains open when
        // this returns, and the next call goes on there.
        while (openText()) {
            m_control.command = IPEControl::Spell;
            if (!IPEInvoke(&m_control) || m_control.result != 1)
                break;
            // A start set by showSheet(), showAgain() or Undo() holds for one search only.
            m_control.start = -1;
            const ZrString* const known = speller()->lookupInChangeAllList(m_control.word);
            // If the word lies on another sheet, showSheet() changes to it and closes the text.
            // The loop then opens it again and finds the same word, now with the right sheet in
            // view.
            if (!known && !showSheet())
                return true;
            // A word answered with "change all" is replaced without a question. Where the block
            // mustn't be changed, it is passed over.
            if (known && mayChange(Asks::Once))
                changeWord(*known);
        }
        closeText();
    }
    return false;
}

bool ZrTextSpellingSearch::isOwn() const
{
    return m_texts[m_at].object.database() == curDwg;
}

static ZrDbObjectId blockOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    // The owner of an attribute is a reference, and the owner of that is the block wanted. For
    // other texts the owner is the block itself, which is no entity, so the pointer stays null.
    const ZrDbObjectPointer<ZrDbEntity> reference(entity->ownerId()); // of an attribute
    return reference ? reference->ownerId() : entity->ownerId();
}

bool ZrTextSpellingSearch::mayChange(Asks asks)
{
    constexpr int changes = 1001;
    if (!isOwn())
        return m_attached.mayChange(m_texts[m_at].object.database());
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blockOf(m_texts[m_at].object));
    // Changing a named block changes all its references, so the user is asked first. Sheets and
    // anonymous blocks need no question.
    if (!block || block->isLayout() || block->isAnonymous())
        return true;
    const auto said = m_changesBlocks.find(block->objectId());
    // A consent holds for the rest of the check. A refusal holds only for words replaced by
    // themselves; if the user expressly changes another word in the block, he is asked again.
    if (said != m_changesBlocks.end() && (said->second || asks == Asks::Once))
        return said->second;
    const ZrString name = block->getName();
    const QnHostTaskDialogKeyValue value{L"BlockName", name};
    QnHostTaskDialog dialog;
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"ZrCore.CheckSpellBlock", &value, 1))
        return false;
    dialog.setUnanswered(changes); // scripts say what they want with the word
    return m_changesBlocks[block->objectId()] = dialog.showDialog({}) == changes;
}

static ZrString nameOfLayout(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    const ZrDbObjectPointer<ZrDbLayout> layout(block ? block->getLayoutId() : ZrDbObjectId());
    return layout ? layout->getLayoutName() : ZrString();
}

static void showLayout(ZrDbObjectId id)
{
    if (const ZrString name = nameOfLayout(id); !name.empty())
        CZrLayoutManager::instance()->setCurrentLayout(name, nullptr);
}

bool ZrTextSpellingSearch::showSheet()
{
    // Texts of attached drawings give a null id and so never switch the sheet.
    const ZrDbObjectId wanted = isOwn() ? blockOf(m_texts[m_at].object) : ZrDbObjectId();
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(wanted);
    if (!block || !block->isLayout() || wanted == m_sheet)
        return false;
    // Taken before closeText(), which resets the start, and set again after it.
    const int place = m_control.matchAbsolute.from;
    closeText();
    showLayout(m_sheet = wanted);
    m_control.start = place;
    return true;
}

bool ZrTextSpellingSearch::openText() // false: it is gone, or can't be changed
{
    if (m_copy)
        return true;
    const SearchedText& text = m_texts[m_at];
    m_copy = TextSearchUtil::copyOf(text);
    m_control.entity = m_copy.get();
    // m_copy is tested first because blockOf() needs an object that still exists.
    m_control.graphics = m_copy && blockOf(text.object) == curDwg->currentSpaceId();
    m_control.settings.isCell = text.cell.has_value();
    // For a cell the object is the whole table, which isn't the original of this copy.
    m_control.settings.original = text.cell ? ZrDbObjectId() : text.object;
    return m_copy != nullptr;
}

void ZrTextSpellingSearch::closeText()
{
    m_control.command = IPEControl::End;
    // The editor has to end before the copy it worked on is destroyed. With no text open, nothing
    // is sent.
    if (std::exchange(m_control.entity, nullptr))
        IPEInvoke(&m_control);
    m_control.start = -1;
    m_copy.reset();
}

void ZrTextSpellingSearch::changeWord(const ZrString& replacement)
{
    // Undo() puts back whole contents, not single words, so they are taken before the editor
    // replaces anything.
    const ZrString before = TextSearchUtil::contentsOf(*m_copy);
    m_control.command = IPEControl::Replace;
    m_control.newText = replacement;
    IPEInvoke(&m_control);
    TextSearchUtil::write(m_texts[m_at], TextSearchUtil::contentsOf(*m_copy));
    if (const ZrDbObjectId block = blockOf(m_texts[m_at].object); !ZrDbEvalGraph::ofBlock(block).isNull())
        ZrDbBlockRepresentation::refresh(block); // references in other states show it, too
    if (!isOwn())
        m_attached.noteChange(m_texts[m_at]);
    // Replacements that findWord() makes by itself join the latest step, so undoing it takes them
    // back, too.
    if (!m_steps.empty())
        m_steps.back().changes.push_back({m_texts[m_at], before});
    synchZorvDisplay(true);
}

ZrString ZrTextSpellingSearch::textAroundWord() const
{
    constexpr int letters = 25;
    const ZrString& paragraph = m_control.paragraphText;
    // 25 letters on both sides: a word from 40 to 43 gives 15 to 68, while one starting at 10 is
    // cut off at 0.
    const auto from = static_cast<std::size_t>(std::max(m_control.matchInParagraph.from - letters, 0));
    const auto to = static_cast<std::size_t>(m_control.matchInParagraph.to + letters);
    return paragraph.substr(from, to - from);
}

// --- What the user says ---

ZrTextSpellingSearch::Answer ZrTextSpellingSearch::ImplSpellCheck(const Said& said)
{
    // An open copy means that the search has stopped at a word, which is what the answer refers
    // to.
    if (!m_copy || !speller())
        return Impossible;
    // A copy, since changeWord() runs the editor on the same control.
    const ZrString word = m_control.word;
    // Recorded before the action, so that changeWord() finds this step to add its change to.
    m_steps.push_back({said.action, word, m_at, m_control.matchAbsolute.from, {}});
    switch (said.action) {
    case Said::ChangeAll: speller()->addToChangeAllList(word, said.replacement); [[fallthrough]];
    case Said::Change:
        if (mayChange(Asks::Always))
            changeWord(said.replacement);
        break;
    case Said::IgnoreAll: speller()->addToIgnoreAllList(word); break;
    case Said::Add: return speller()->add(word) ? Done : WordNotAdded;
    case Said::Ignore: break;
    }
    return Done;
}

void ZrTextSpellingSearch::showAgain()
{
    // The next search begins at the word itself and so comes upon it again.
    m_control.start = m_control.matchAbsolute.from;
}

ZrTextSpellingSearch::Answer ZrTextSpellingSearch::Undo()
{
    if (m_steps.empty() || !speller())
        return Impossible;
    // The open copy would still hold the contents from before the undoing.
    closeText();
    const Step step = std::move(m_steps.back());
    m_steps.pop_back();
    // Backwards, since one text may have changed twice: "teh teh" became "the teh", then "the
    // the". Written in forward order, the older contents would be overwritten and "the teh" would
    // remain.
    for (auto change = step.changes.rbegin(); change != step.changes.rend(); ++change)
        TextSearchUtil::write(change->text, change->before);
    switch (step.action) {
    case Said::ChangeAll: speller()->removeFromChangeAllList(step.word); break;
    case Said::IgnoreAll: speller()->removeFromIgnoreAllList(step.word); break;
    case Said::Add: speller()->del(step.word); break;
    default: break;
    }
    // Set after closeText(), which resets the start, so that the next search returns to the word
    // of this step.
    m_at = step.at;
    m_control.start = step.place;
    m_isActive = true; // also from the end of the drawing
    return Done;
}

void ZrTextSpellingSearch::CancelCurrentCmd()
{
    // The text is closed before saving, which may reload the drawing it came from.
    closeText();
    m_attached.save();
    m_entered.clear();
    m_gathered.clear();
    m_passed.clear();
    // Emptied as it is read, so a second call doesn't lock layers that the user has unlocked
    // since.
    for (const ZrDbObjectId layer : std::exchange(m_unlocked, {}))
        setLocked(layer, true);
    if (m_sheet != m_sheetBefore)
        showLayout(m_sheet = m_sheetBefore);
    // Answers about blocks hold for one check. Words to ignore or change everywhere stay with the
    // speller.
    m_changesBlocks.clear();
    m_texts.clear();
    m_steps.clear();
    m_at = 0;
    m_locked = 0;
    m_isActive = false;
}
