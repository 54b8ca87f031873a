-- What the developers' windows "Timers" and "Events" show, a line each.
local lists = {}

--- The running timers with the time between their firings, and how often they still fire.
function lists.timers()
    local lines = {}
    for id, timer in pairs(native.SceneObject.Find("TimerManager"):GetComponent(native.TimerManager).AllTimer) do
        local unit = timer.type == native.TimerManager.Timer.TimerType.FRAME and "frames" or "s"
        local left = timer.durationCount > 0 and (", %d times"):format(timer.durationCount) or ""
        lines[#lines + 1] = ("%d %s: every %g %s%s"):format(id, timer.name, timer.interval, unit, left)
    end
    return lines
end

local counts -- how often each event was heard, by its number

--- The events that the program may raise, and how often each came since the window was first opened.
function lists.events()
    if not counts then
        counts = {}
        local dispatch = Dispatcher.dispatchEvent
        function Dispatcher.dispatchEvent(event, ...)
            counts[event] = (counts[event] or 0) + 1
            return dispatch(event, ...)
        end
    end
    local lines = {}
    for name, event in pairs(EventDefine) do
        lines[#lines + 1] = ("%s: %d"):format(name, counts[event] or 0)
    end
    return lines
end

return lists
