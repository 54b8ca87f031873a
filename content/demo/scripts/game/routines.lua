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
    if seconds > 0 then
        coroutine.yield(native.Wait.Seconds(seconds))
    end
end

--- Waits until `test` holds, but no longer than so many seconds.
function routines.await(test, seconds)
    local stop = native.Clock.time + seconds
    while not test() and native.Clock.time < stop do
        coroutine.yield()
    end
end

local function check(act)
    if not act then
        error("nil in place of a function", 3)
    end
end

--- Routines that end together: those that `run` begins go on until `stop`. So does what `each` calls in every frame, and
--- what `only` makes of a callback.
function routines.group()
    local group, running, acts = {}, {}, {}

    function group.run(act)
        check(act)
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

    --- One that fails is told and ends; the others go on.
    local function call(ours, i)
        local isFine, message = xpcall(ours[i], debug.traceback)
        if not isFine then
            ours[i] = function() end
            print_err(message)
        end
    end

    --- One routine serves all of them: to wait takes it longer than most of them take.
    function group.each(act)
        check(act)
        acts[#acts + 1] = act
        if #acts > 1 then
            return call(acts, #acts) -- what it places is seen in this frame
        end
        local ours = acts
        group.run(function()
            while true do
                for i = 1, #ours do
                    if ours ~= acts then
                        return -- one of them has ended all
                    end
                    call(ours, i)
                end
                coroutine.yield()
            end
        end)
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
        running, acts = {}, {}
        for routine in pairs(ending) do
            native.TimerManager.DelCoroutine(routine)
        end
    end

    return group
end

return routines
