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

--- Moves a finger across the screen and tells by how many degrees the camera has turned.
local function swipe()
    local camera, Phase = native.XCamera.mainCamera.transform, native.TouchPhase
    local before = camera.eulerAngles.y
    Input.PostTouch(0, Phase.Began, Vector2(300, 200))
    for x = 295, 200, -5 do
        coroutine.yield()
        Input.PostTouch(0, Phase.Moved, Vector2(x, 200))
    end
    Input.PostTouch(0, Phase.Ended, Vector2(200, 200))
    wait(0.5)
    return (camera.eulerAngles.y - before + 180) % 360 - 180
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
        wait(1)
        print_info(("The tour has turned by %.0f degrees"):format(swipe()))
        local music = native.AudioManager.GetGroup("Music"):GetAuidoByName("BGM_Meadow.wav")
        print_info("The tour hears " .. (music and music.audioSource.playing and music.assetName or "nothing"))
        print_info("The tour is in the valley")
        wait(0.5)
        native.Application.Quit()
    end))
end

return tour
