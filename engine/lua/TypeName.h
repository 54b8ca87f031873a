#pragma once

#include "engine/objects/Class.h"

#include <string>
#include <vector>

namespace lua
{

/// Lua type as annotations write it: "integer", "native.Vector3", "fun(text: string): boolean", ...
std::string TypeName(const Type& type);
std::string CallbackText(const CallbackOps& callback, const std::vector<std::string>& known = {});

/// "native.XGUI.XButton" of "XGUI::XButton".
std::string Dotted(std::string_view name);

/// Distinct names of parameters: the known ones, and names made from the types where those are missing or empty.
std::vector<std::string> ParameterNames(const std::vector<const Type*>& types,
                                        const std::vector<std::string>& known = {});

} // namespace lua
