-- What the developers' overlay asks the scripts: which views there are, whether one is open, and what memory they use.
local lists = require("perf.lists")
local routines = require("game.routines")
local views = require("game.views")

local context = {
    __allView = { ["GUI_Login_View.prefab"] = true, ["GUI_Valley_View.prefab"] = true },
}

-- The overlay's own views, and the lines that they show.
local LINES = { XeditorTimerProfilerView = lists.timers, XeditorEventProfilerView = lists.events }
local shown = {} -- of those, by name

local function find(name)
    return shown[name] or views.find(name)
end

local function showLines(name)
    views.open("GUI_Lines_View.prefab", function(view, widgets)
        shown[name] = view
        routines.start(function()
            while true do
                local lines = LINES[name]()
                table.sort(lines)
                widgets.lines.text = #lines > 0 and table.concat(lines, "\n") or "-"
                routines.wait(1)
            end
        end)
    end)
end

GUIManager = {
    getView = function(name)
        local view = find(name)
        return view and { is_open = view.activeSelf }
    end,
    openView = function(name)
        local view = find(name)
        if view then
            view:SetActive(true)
        elseif LINES[name] then
            showLines(name)
        else
            views.open(name, function() end)
        end
    end,
    --- The game may still need it: it only hides.
    closeView = function(name)
        find(name):SetActive(false)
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
