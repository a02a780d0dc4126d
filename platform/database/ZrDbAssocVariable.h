// A parameter: a name, and an expression of numbers, functions and other parameters of its network, as in
// "width" and "2*d1+5". Angles are in degrees.
#pragma once

#include "database/ZrDbAssocAction.h"
#include "runtime/ZrString.h"

class ZrDbAssocVariable : public ZrDbAssocAction
{
    ZR_RX_MEMBERS(ZrDbAssocVariable)

public:
    ZrDbAssocVariable();
    ZrDbAssocVariable(const ZrString& name, const ZrString& expression);

    const ZrString& name() const;
    const ZrString& expression() const;
    double value() const; // as of the last evaluation
    Zorv::ErrorStatus setName(const ZrString& name);
    Zorv::ErrorStatus setExpression(const ZrString& expression);
    Zorv::ErrorStatus setValue(double value); // as its expression

    static ZrDbObjectId find(ZrDbObjectId network, const ZrString& name); // null: there is none
    static std::set<ZrDbObjectId> usedIn(const ZrString& expression, ZrDbObjectId network);
    static ZrString freeName(ZrDbObjectId network, const ZrString& stem); // "d" becomes "d3"

    void connect() override;
    Zorv::ErrorStatus evaluate(ZrDbAssocEvaluationCallback& callback) override;
};

// eBadExpression: the network has no parameter of some name, or it isn't an expression at all.
Zorv::ErrorStatus zrdbValidateExpression(const ZrString& expression, ZrDbObjectId network, double& value);

// "name=expression" in its parts, without blanks around them; the name may be missing.
struct NamedExpression {
    ZrString name, expression;
    explicit NamedExpression(const ZrString& text);
};
// What is empty stays. Others that use the old name get the new one. The drawing follows at once; if it
// can't, the expression stays as it was.
Zorv::ErrorStatus zrdbSetAssocVariableNameAndExpression(ZrDbObjectId variable, const ZrString& text);
