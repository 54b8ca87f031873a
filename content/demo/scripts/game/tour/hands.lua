-- What the tour's player does with mouse, finger and keys.
local Input, Vector2, Key = native.Input, native.Vector2, native.Key
local M = native.RirUdero.GMEntityManager

local hands = {}

--- Slow motion does not stretch it.
function hands.wait(seconds)
    local stop = native.Clock.unscaledTime + seconds
    while native.Clock.unscaledTime < stop do
        coroutine.yield()
    end
end

--- Waits until `test` gives something, and gives that. It is an error when nothing comes within that time. Stepped time
--- outruns the servers, and a slow machine shows few frames in much time, so that both have their say.
function hands.await(test, seconds)
    local stop, wall, frame = native.Clock.unscaledTime + (seconds or 20), os.time() + 20, native.Clock.frameCount + 300
    local found = test()
    while not found do
        if native.Clock.unscaledTime > stop and os.time() > wall and native.Clock.frameCount > frame then
            error("The tour waits in vain", 2)
        end
        coroutine.yield()
        found = test()
    end
    return found
end

--- Presses what that camera sees there, for so long.
function hands.touch(camera, place, seconds)
    local point = camera:WorldToScreenPoint(place)
    Input.PostMousePosition(Vector2(point.x, point.y))
    hands.wait(0.1)
    Input.PostMouseButton(0, true)
    hands.wait(seconds or 0.1)
    Input.PostMouseButton(0, false)
end

--- Presses the middle of a widget.
function hands.press(rect, seconds)
    local corners = rect.worldCorners
    hands.touch(native.XCamera.guiCamera, (corners[0] + corners[2]) * 0.5, seconds)
end

--- Moves a finger across the screen and tells by how many degrees the camera has turned.
function hands.swipe()
    local camera, Phase = native.XCamera.mainCamera.transform, native.TouchPhase
    local before = camera.eulerAngles.y
    Input.PostTouch(0, Phase.Began, Vector2(700, 400))
    for x = 695, 600, -5 do
        coroutine.yield()
        Input.PostTouch(0, Phase.Moved, Vector2(x, 400))
    end
    Input.PostTouch(0, Phase.Ended, Vector2(600, 400))
    hands.wait(0.5)
    return (camera.eulerAngles.y - before + 180) % 360 - 180
end

--- Holds the keys that lead to that place, as the camera sees it, unless something carries the player off. `halfway` may be
--- called when half of it is done.
function hands.walk(x, z, halfway)
    local held = {}
    local function hold(key, isDown)
        if isDown ~= (held[key] or false) then
            Input.PostKey(key, isDown)
            held[key] = isDown
        end
    end
    local stop = native.Clock.time + 20
    local sx, _, sz = M.localEntity:GetPosition()
    local far = (x - sx) ^ 2 + (z - sz) ^ 2
    local left
    repeat
        local px, _, pz = M.localEntity:GetPosition()
        left = (x - px) ^ 2 + (z - pz) ^ 2
        if halfway and left < far / 4 then
            halfway()
            halfway = nil
        end
        local way = native.XCamera.mainCamera.transform:InverseTransformDirection(native.Vector3(x - px, 0, z - pz))
        way = native.Vector3(way.x, 0, way.z).normalized
        hold(Key.W, way.z > 0.38)
        hold(Key.S, way.z < -0.38)
        hold(Key.D, way.x > 0.38)
        hold(Key.A, way.x < -0.38)
        coroutine.yield()
    until left < 1 or left > far + 100 or native.Clock.time > stop
    for key in pairs(held) do
        hold(key, false)
    end
end

return hands
