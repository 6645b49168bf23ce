#pragma once

#include "misc/input/keys/kxKeyMappingService.h"
#include "mmedia/input/bindings/Actions.h"

namespace mmedia
{

/// The viewer's bindings. A default mapping file that was loaded before goes before the built-in ones.
class kxGLKeyMappingService : public misc::kxKeyMappingService
{
public:
    using kxKeyMappingService::kxKeyMappingService;

    void InitDefaultMapping() override
    {
        GetMapping().clear();
        for (const Action& action : GetActions())
            if (action.keyName)
                AddBinding(GetDefaultMapping(),
                           {action.actionString,
                            misc::kxKeyCombination(misc::KeyCodeFromName(action.keyName), action.modifiers)});
        GetMapping() = GetDefaultMapping();
    }
};

} // namespace mmedia
