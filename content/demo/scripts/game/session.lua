-- Routines that run on until the player logs out.
local TimerManager = native.TimerManager

local session = {}
local running = {}

function session.run(act)
    local routine = native.util.routine(act)
    running[#running + 1] = routine
    TimerManager.AddCoroutine(routine)
end

function session.stop()
    for _, routine in ipairs(running) do
        TimerManager.DelCoroutine(routine)
    end
    running = {}
end

return session
