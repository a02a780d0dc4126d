// Who has a say in how objects look in single viewports registers here: layers that look otherwise there,
// plot styles. Every regeneration asks those that take part.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "drawcontext/ZrGiStylizer.h"

class ZrGiStyleProvider
{
public:
    enum class Kind { Viewports = 1, PlotStyles = 2 };

    explicit ZrGiStyleProvider(Kind kind) : m_kind(kind) {}
    virtual ~ZrGiStyleProvider() = default;
    ZrGiStyleProvider(const ZrGiStyleProvider&) = delete;
    ZrGiStyleProvider& operator=(const ZrGiStyleProvider&) = delete;
    Kind kind() const { return m_kind; }

    virtual ZrGiStyleEngine* getStyleEngine(ZrGiContext* context) = 0; // its own
    virtual bool willParticipate(ZrGiContext* context) = 0;
    virtual bool priorTo(const ZrGiStyleProvider* other) const = 0; // what `other` makes builds on this one

private:
    const Kind m_kind;
};

class ZrGiStyleManager
{
public:
    static ZrGiStyleManager* getInstance();

    // Providers that stand in no order to each other count as the same: the first one stays. False for null.
    bool Register(ZrGiStyleProvider* provider);   // borrowed
    bool UnRegister(ZrGiStyleProvider* provider); // false: it isn't there

    // The engines of those that take part. Null: nobody has registered, or no drawing is open.
    std::unique_ptr<ZrGiStylizer> getStylizer(ZrGiContext* context = nullptr);

private:
    std::vector<ZrGiStyleProvider*> m_providers; // in the order in which they are asked
};

ZrGiStyleManager* zredGetStyleManager();

// Objects are drawn with styles while this lives. Inside another one nothing changes.
class ZrRegenStyleEnabler
{
public:
    ZrRegenStyleEnabler();
    // With one engine more, which has the last word.
    ZrRegenStyleEnabler(ZrGiStyleEngine* engine, ZrGiContextImp* context);

private:
    void enable(ZrGiContextImp& context, std::unique_ptr<ZrGiStylizer> stylizer);

    std::optional<ZrGiSEngineStackNotifier> m_styles;
};
