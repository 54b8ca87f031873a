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

--- Waits until `test` holds, but no longer than so many seconds.
function routines.await(test, seconds)
    local stop = native.Clock.time + seconds
    while not test() and native.Clock.time < stop do
        coroutine.yield()
    end
end

--- Routines that end together: those that `run` begins go on until `stop`, and so does what `only` makes of a callback.
function routines.group()
    local group, running = {}, {}

    function group.run(act)
        local isOver, routine = false, nil
        routine = routines.start(function()
            act()
            isOver = true
            if routine then
                running[routine] = nil
            end
        end)
        if not isOver then
            running[routine] = true
        end
    end

    function group.only(act)
        local began = running
        return function(...)
            if running == began then
                return act(...)
            end
        end
    end

    function group.stop()
        local ending = running
        running = {}
        for routine in pairs(ending) do
            native.TimerManager.DelCoroutine(routine)
        end
    end

    return group
end

return routines
