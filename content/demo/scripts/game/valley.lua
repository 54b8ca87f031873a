-- The first scene: a camera that the player turns around the lake with mouse or finger.
local Vector3, Input, XScene = native.Vector3, native.Input, native.XScene
local sound = require("game.sound")

local valley = {}
local isOpen = false
local centre = Vector3(3, 2, 0)
local turn, height, distance = 205, 14, 30 -- degrees, degrees, units

--- Follows the pointer while it is held down, and drifts on slowly when it is not.
local function look()
    local eye = native.XCamera.mainCamera.transform
    local water = native.SceneObject.Find("Water").transform
    local last
    while true do
        local pointer = Input.mousePosition
        if Input.GetMouseButton(0) and last then
            turn = turn + (pointer.x - last.x) * 0.25
            height = math.min(math.max(height - (pointer.y - last.y) * 0.15, 5), 70)
        elseif not Input.GetMouseButton(0) then
            turn = turn + native.Clock.deltaTime * 1.5
        end
        last = pointer
        distance = math.min(math.max(distance - Input.mouseScroll.y * 2, 12), 45)

        local yaw, pitch = math.rad(turn), math.rad(height)
        local aside = math.cos(pitch) * distance
        eye.position = centre + Vector3(math.sin(yaw) * aside, math.sin(pitch) * distance, math.cos(yaw) * aside)
        eye:LookAt(centre)
        water.position = Vector3(0, 0.1 + math.sin(native.Clock.time) * 0.06, 0)
        coroutine.yield()
    end
end

function valley.open(account, answer, done)
    XScene.onComplete = function()
        isOpen = true
        done()
        sound.music("BGM_Meadow.wav")
        native.TimerManager.AddCoroutine(native.util.routine(look))
        native.SystemTipGUI.ShowTip(get_lan(7), true)
        print_info("The valley is open")
    end
    XScene.LoadScene("valley.scene", native.LoadSceneMode.Single)
end

function valley.isOpen()
    return isOpen
end

return valley
