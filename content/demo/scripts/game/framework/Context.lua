-- What the developers' overlay asks the scripts: which views there are, whether one is open, and what memory they use.
local views = require("game.views")

local context = {
    __allView = { ["GUI_Login_View.prefab"] = true, ["GUI_Valley_View.prefab"] = true },
}
local open = {}

GUIManager = {
    getView = function(name)
        return open[name] and { is_open = true }
    end,
    openView = function(name)
        views.open(name, function(view) open[name] = view end)
    end,
    closeView = function(name)
        views.close(open[name])
        open[name] = nil
    end,
}

perf = {}

--- The tables and functions that globals and loaded modules lead to, by how many entries they hold.
function perf.snapshot()
    local GLOBAL, found = 1, {}
    for where, values in pairs({ _G = _G, ["package.loaded"] = package.loaded }) do
        for name, value in pairs(values) do
            local size = 0
            for _ in pairs(type(value) == "table" and value or {}) do
                size = size + 1
            end
            found[#found + 1] = {
                name = tostring(name), size = size, type = GLOBAL, pointer = tostring(value), used_in = where,
            }
        end
    end
    return found
end

return context
