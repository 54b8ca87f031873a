-- Plays the player when nobody is there: for ./run without a display, and for tests. It waits for the login screen,
-- presses its button, looks around in the valley and leaves.
local Input, Vector2 = native.Input, native.Vector2

local tour = {}

local function wait(seconds)
    local stop = native.Clock.time + seconds
    while native.Clock.time < stop do
        coroutine.yield()
    end
end

local function press(rect)
    local point = native.XCamera.guiCamera:WorldToScreenPoint(rect.position)
    Input.PostMousePosition(Vector2(point.x, point.y))
    wait(0.1)
    Input.PostMouseButton(0, true)
    wait(0.1)
    Input.PostMouseButton(0, false)
end

--- `button` gives the login screen's button once it is there, `isOpen` tells whether the valley is.
function tour.start(button, isOpen)
    native.TimerManager.AddCoroutine(native.util.routine(function()
        while native.DefaultLoaderGUI.GetIsInit() or not button() do
            coroutine.yield()
        end
        wait(1)
        print_info("The tour is at the login screen")
        press(button().transform)
        while not isOpen() do
            coroutine.yield()
        end
        wait(3)
        print_info("The tour is in the valley")
        wait(0.5)
        native.Application.Quit()
    end))
end

return tour
