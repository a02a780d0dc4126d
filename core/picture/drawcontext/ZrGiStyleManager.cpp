/*
 * Keeps the registered providers in their order of precedence and turns those that take part into
 * a stylizer for a context. An enabler asks for such a stylizer and puts it in force if it holds
 * engines and the context has no styles yet, so an outer enabler keeps its say over inner ones.
 * The viewport styles are refreshed either way.
 */
#include "drawcontext/ZrGiStyleManager.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "drawcontext/ZrGiContextImp.h"

ZrGiStyleManager* ZrGiStyleManager::getInstance()
{
    static ZrGiStyleManager manager;
    return &manager;
}

ZrGiStyleManager* zredGetStyleManager()
{
    return ZrGiStyleManager::getInstance();
}

bool ZrGiStyleManager::Register(ZrGiStyleProvider* provider)
{
    if (!provider)
        return false;
    const auto isLike = [=](const ZrGiStyleProvider* other) {
        return other == provider || (!other->priorTo(provider) && !provider->priorTo(other));
    };
    // A new provider goes in front of the first one it is prior to, else to the end: with A and C
    // there, B that is prior to C alone lands between them.
    if (std::ranges::none_of(m_providers, isLike))
        m_providers.insert(
            std::ranges::find_if(m_providers, [=](const auto* each) { return provider->priorTo(each); }),
            provider);
    return true;
}

bool ZrGiStyleManager::UnRegister(ZrGiStyleProvider* provider)
{
    return std::erase(m_providers, provider) > 0;
}

std::unique_ptr<ZrGiStylizer> ZrGiStyleManager::getStylizer(ZrGiContext* context)
{
    if (!context && curDwg)
        context = &regenContext();
    if (m_providers.empty() || !context)
        return nullptr;
    auto stylizer = std::make_unique<ZrGiStylizer>();
    for (ZrGiStyleProvider* const each : m_providers)
        if (each->willParticipate(context))
            stylizer->pushEngine(each->getStyleEngine(context));
    return stylizer;
}

ZrRegenStyleEnabler::ZrRegenStyleEnabler()
{
    enable(regenContext(), ZrGiStyleManager::getInstance()->getStylizer());
}

ZrRegenStyleEnabler::ZrRegenStyleEnabler(ZrGiStyleEngine* engine, ZrGiContextImp* context)
{
    if (!engine || !context)
        return;
    auto stylizer = ZrGiStyleManager::getInstance()->getStylizer(context);
    if (stylizer)
        stylizer->pushEngine(engine);
    enable(*context, std::move(stylizer));
}

void ZrRegenStyleEnabler::enable(ZrGiContextImp& context, std::unique_ptr<ZrGiStylizer> stylizer)
{
    // The notifier owns the stylizer from here on and puts the former one back when the enabler
    // goes.
    if (stylizer && !stylizer->isEmpty() && !context.useStyles())
        m_styles.emplace(context, std::move(stylizer));
    context.updateViewportStyles();
}
