-- Work that goes on over many frames, beside everything else.
local routines = {}

--- Begins `act`, which may wait, and gives its routine.
function routines.start(act)
    local routine = native.util.routine(act)
    native.TimerManager.AddCoroutine(routine)
    return routine
end

--- Lets that many seconds of the game pass.
function routines.wait(seconds)
    local stop = native.Clock.time + seconds
    while native.Clock.time < stop do
        coroutine.yield()
    end
end

return routines
