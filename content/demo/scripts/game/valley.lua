-- The first scene: a camera that the player turns around the lake with mouse or finger.
local Input, XScene = native.Input, native.XScene
local sound = require("game.sound")

local valley = {}
local isOpen = false

--- A camera above the middle of the lake, 30 units away.
local function makeCamera()
    local rig = native.MMOCamera.CreateCamera()
    rig.Target = native.SceneObject.Find("XScene").transform
    rig.ZoomRangeMin, rig.ZoomRangeMax = 12, 45
    rig.ZoomRotateXMin, rig.ZoomRotateXMax = 5, 70
    rig:SetPivot(0, 2, 0, false, 0)
    rig:SetControllValuesImmediately(14, 25, 30)
    return rig
end

--- Follows the pointer while it is held down, and drifts on slowly when it is not.
local function look()
    local rig, water = makeCamera(), native.SceneObject.Find("Water").transform
    while true do
        if Input.GetMouseButton(0) then
            rig:SimpleControll(Input.GetAxis("Mouse X") * 2.5, -Input.GetAxis("Mouse Y") * 1.5, 0)
        else
            rig:SimpleControll(native.Clock.deltaTime * 1.5, 0, 0)
        end
        rig:SimpleControllZ(-Input.mouseScroll.y * 2)
        water.position = native.Vector3(0, 0.1 + math.sin(native.Clock.time) * 0.06, 0)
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
