#pragma once

#include "misc/input/keys/kxKeyMappingActionStringSheet.h"
#include "mmedia/input/bindings/Actions.h"

namespace mmedia
{

/// The names of the viewer's actions.
class kxGLKeyMappingActionStringSheet : public misc::kxKeyMappingActionStringSheet
{
public:
    void FillSheet() override
    {
        for (const Action& action : GetActions())
            AddPair({action.actionString, action.keyword});
    }
};

} // namespace mmedia
