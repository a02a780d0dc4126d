/*
 * Keeps the chain of command processors and decides whether a command may start. Each processor
 * has its own command stack and at most one throat, and points to the one below it, so a nested
 * processor can be pushed for a document and popped again. The checks at the end look at the
 * drawing's state and at registered rejectors before a command begins.
 */
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "registry/command_flags.h"
#include "throat/CCmdThroat.h"
#include "throat/CommandProcessor.h"
#include "throat/message_names.h"
#include "throat/program_commands.h"
#include "throat/script_stack.h"
#include "variables/system_variables.h"
#include "winemu/com.h"

CommandProcessor::CommandProcessor() = default;
CommandProcessor::~CommandProcessor() = default;

CommandProcessor* CommandProcessor::pushProcessor(ZrApDocument* document)
{
    // Made with new because popProcessor deletes it. The caller must go on with the returned
    // processor.
    auto* above = new CommandProcessor;
    above->m_below = this;
    above->CreateCmdThroat(static_cast<ZrApDocImpDocument*>(document));
    return above;
}

CommandProcessor* CommandProcessor::popProcessor()
{
    // Read before the deletion, after which no member may be touched. The processor must have come
    // from pushProcessor.
    CommandProcessor* below = m_below;
    delete this;
    return below;
}

CCmdThroat* CommandProcessor::CreateCmdThroat(ZrApDocImpDocument* document)
{
    // A second call gives back the existing throat and ignores its document.
    if (!m_throat)
        m_throat = std::make_unique<CCmdThroat>(document);
    return m_throat.get();
}

void CommandProcessor::DeleteCmdThroat()
{
    m_coreInput.reset(); // it works on the throat's records
    // Scripts are dealt with while the throat still exists; m_coreInput had to go even earlier.
    if (m_throat)
        m_throat->HandleScriptContinuation();
    m_throat.reset();
}

bool CommandProcessor::effectivelyNativeCommandInProgress() const
{
    // Looks through the nested processors from this one down to the lowest, since a command
    // further below is still in progress while one above it runs.
    for (const CommandProcessor* processor = this; processor; processor = processor->m_below)
        if (processor->m_stack.hasActiveEffectivelyNativeCommand())
            return true;
    return false;
}

bool CommandProcessor::SetIUnkProperty(IUnknown* property)
{
    CommandStackItem* running = m_stack.depth() > 0 ? m_stack.current() : nullptr;
    if (running)
        running->setIUnkProperty(property);
    // True if a command was there to take the property.
    return running;
}

IUnknown* CommandProcessor::GetIUnkProperty() const
{
    const CommandStackItem* running = m_stack.depth() > 0 ? m_stack.current() : nullptr;
    IUnknown* property = running ? running->iUnkProperty() : nullptr;
    // The caller gets a reference of its own and has to release it.
    if (property)
        property->AddRef();
    return property;
}

std::vector<int>& CommandProcessor::subentTypesForCurrentCommand()
{
    // Needs a running command: the depth isn't tested here.
    return m_stack.current()->subentTypes();
}

void CommandProcessor::terminateScript()
{
    // Suspends the script and leaves it on its stack. Without a throat nothing happens.
    if (CZrScriptControlStack* scripts = m_throat ? m_throat->scriptControl() : nullptr)
        scripts->suspend();
}

// ---- May a command start now?

namespace
{

bool isInPerspective()
{
    return getSysVarInt(L"PERSPECTIVE") != 0;
}

bool isInBlockEditor()
{
    return getSysVarInt(L"BLOCKEDITOR") != 0;
}

} // namespace

bool CommandProcessor::verifyCommandFlags(const wchar_t* name, ZrEdCommandPrefixFlags prefix, unsigned flags)
{
    // Tells the user the reason and gives false, so each check can end in one return. The first
    // one that fails decides which message appears.
    const auto refuse = [](FailureText why, const auto&... values) {
        say(why, values...);
        return false;
    };
    if (flags & CommandFlag::NotInPaperSpace && workingInPaperSpace())
        return refuse(Message::NotInPaperSpace);
    // The command needs a layout, but TILEMODE is on. In the block editor, switching to a layout
    // is no remedy, so another message is given.
    if (flags & CommandFlag::OnlyInLayouts && getSysVarInt(L"TILEMODE"))
        return isInBlockEditor() ? refuse(Message::NotInBlockEditor, name) : refuse(Message::OnlyInLayouts);
    if (flags & CommandFlag::NotInPerspective && isInPerspective())
        return refuse(Message::NotInPerspective);
    if (prefix & CommandPrefix::Transparent && !(flags & CommandFlag::Transparent))
        return refuse(Message::NotTransparent);
    // Refuses nothing: it turns off the repetition of commands, provided that the user answers and
    // not a program or script.
    if (flags & CommandFlag::EndsMultiple && activity().userAnswers())
        if (DocumentCommands* commands = documentCommands())
            commands->multiple = MultipleCommand::Off;
    if (flags & CommandFlag::NotInBlockEditor && isInBlockEditor())
        return refuse(Message::NotInBlockEditor, name);
    return true;
}

bool CommandProcessor::verifyCommandRejected(const wchar_t* globalName, const wchar_t* name)
{
    DocumentCommands* commands = documentCommands();
    // False here means that the command can't go on, just as when a rejector objects.
    if (!commands || !globalName || !name)
        return false;
    const std::vector<ZrEdCommandRejector*> rejectors = commands->rejectors; // asking may change the list
    // Despite the name, true means that nobody rejects the command, which also holds for an empty
    // list. Asking stops at the first objection.
    return std::none_of(rejectors.begin(), rejectors.end(),
                        [&](ZrEdCommandRejector* rejector) { return rejector->rejects(globalName, name); });
}
