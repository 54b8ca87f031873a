-- Where the scripts spend their time: notes every hundredth instruction until it is saved.
local profiler = {}

local INTERVAL, SHOWN = 100, 20
local wait = coroutine.yield
local places -- how often each function was met; none while nothing is measured

local function note()
    if not places then
        return debug.sethook() -- a routine that has slept since the end
    end
    local at = debug.getinfo(2, "S")
    if at and at.what ~= "C" then
        local place = ("%s:%d"):format(at.short_src, at.linedefined)
        places[place] = (places[place] or 0) + 1
    end
end

function profiler.start()
    places = {}
    debug.sethook(note, "", INTERVAL)
    -- Hooks belong to one routine each: those that run join in when they wait.
    function coroutine.yield(...)
        if debug.gethook() ~= note then -- else its count would begin anew
            debug.sethook(note, "", INTERVAL)
        end
        return wait(...)
    end
end

--- Ends the measurement and writes the busiest functions to the log.
function profiler.save()
    local found, total = {}, 0
    for place, count in pairs(places or {}) do
        found[#found + 1] = { place = place, count = count }
        total = total + count
    end
    places = nil
    coroutine.yield = wait
    debug.sethook()
    table.sort(found, function(a, b) return a.count > b.count end)
    local lines = { ("Lua profile: %d notes"):format(total) }
    for i = 1, math.min(#found, SHOWN) do
        lines[#lines + 1] = ("%5.1f %%  %s"):format(found[i].count * 100 / total, found[i].place)
    end
    print_info(table.concat(lines, "\n"))
end

return profiler
