-- Where the scripts spend their time, by function.
local profiler = {}

local SHOWN = 20

function profiler.start()
    native.util.startProfile()
end

--- Ends the measurement and writes the busiest functions to the log.
function profiler.save()
    local found, total = {}, 0
    for place, seconds in pairs(native.util.stopProfile()) do
        found[#found + 1] = { place = place, seconds = seconds }
        total = total + seconds
    end
    table.sort(found, function(a, b) return a.seconds > b.seconds end)
    local lines = { ("Lua profile: %.3f s"):format(total) }
    for i = 1, math.min(#found, SHOWN) do
        lines[#lines + 1] = ("%5.1f %%  %s"):format(found[i].seconds * 100 / total, found[i].place)
    end
    print_info(table.concat(lines, "\n"))
end

return profiler
