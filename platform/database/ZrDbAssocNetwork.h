// The actions of a space or block. It lies in the extension dictionary of that block.
#pragma once

#include "database/ZrDbAssocAction.h"

class ZrDbAssocNetwork : public ZrDbAssocAction
{
    ZR_RX_MEMBERS(ZrDbAssocNetwork)

public:
    static constexpr const wchar_t* dictionaryKey = L"ZORV_ASSOCNETWORK";

    ZrDbAssocNetwork();

    // Null: there is none.
    static ZrDbObjectId getInstanceFromObject(ZrDbObjectId block, bool createIfMissing);

    const ZrDbObjectIdArray& getActions() const;
    // A new action, which is the drawing's from then on, and closed.
    Zorv::ErrorStatus addAction(ZrDbAssocAction* action, ZrDbObjectId& id);
    Zorv::ErrorStatus setActions(const ZrDbObjectIdArray& actions);

    void connect() override;
    Zorv::ErrorStatus
    evaluate(ZrDbAssocEvaluationCallback& callback) override; // its actions run by themselves
};
