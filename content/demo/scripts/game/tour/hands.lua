-- What the tour's player does with mouse, finger and keys.
local Input, Vector2, Key, Phase = native.Input, native.Vector2, native.Key, native.TouchPhase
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

--- Plays strokes of several fingers at once. Each goes `from` a point of the screen `to` another one, `begins` after so
--- many seconds, `moves` for so many, and then `rests` before it is lifted. They do so in time, however few frames there
--- are. `number` is that of the first finger.
function hands.strokes(strokes, number)
    local start, last, stop = native.Clock.unscaledTime, -1, 0
    for _, stroke in ipairs(strokes) do
        stroke.begins, stroke.moves, stroke.rests = stroke.begins or 0, stroke.moves or 0.1, stroke.rests or 0
        stop = math.max(stop, stroke.begins + stroke.moves + stroke.rests)
    end
    repeat
        local now = native.Clock.unscaledTime - start
        for i, stroke in ipairs(strokes) do
            local function post(time, phase, share)
                if time > last and time <= now then
                    Input.PostTouch((number or 0) + i - 1, phase, stroke.from + (stroke.to - stroke.from) * share)
                end
            end
            post(stroke.begins, Phase.Began, 0)
            for step = 1, 50 do
                post(stroke.begins + stroke.moves * step / 50, Phase.Moved, step / 50)
            end
            post(stroke.begins + stroke.moves + stroke.rests, Phase.Ended, 1)
        end
        last = now
        coroutine.yield()
    until last >= stop
end

--- Moves a finger across the screen and tells by how many degrees the camera has turned.
function hands.swipe()
    local camera = native.XCamera.mainCamera.transform
    local before = camera.eulerAngles.y
    local unit = native.Screen.height / 720
    hands.strokes({ { from = Vector2(700, 400) * unit, to = Vector2(600, 400) * unit, moves = 0.4 } })
    hands.wait(0.5)
    return (camera.eulerAngles.y - before + 180) % 360 - 180
end

--- Where a widget's middle is on the screen.
function hands.middle(rect)
    local corners = rect.worldCorners
    local point = native.XCamera.guiCamera:WorldToScreenPoint((corners[0] + corners[2]) * 0.5)
    return Vector2(point.x, point.y)
end

--- Goes to that place, unless something carries the player off. `steer` gets the way there as the camera sees it: to the
--- right as x and ahead as z. `halfway` may be called when half of it is done.
local function go(x, z, steer, halfway)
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
        steer(native.Vector3(way.x, 0, way.z).normalized)
        coroutine.yield()
    until left < 1 or left > far + 100 or native.Clock.time > stop
end

--- Holds the keys that lead to that place.
function hands.walk(x, z, halfway)
    local held = {}
    local function hold(key, isDown)
        if isDown ~= (held[key] or false) then
            Input.PostKey(key, isDown)
            held[key] = isDown
        end
    end
    go(x, z, function(way)
        hold(Key.W, way.z > 0.38)
        hold(Key.S, way.z < -0.38)
        hold(Key.D, way.x > 0.38)
        hold(Key.A, way.x < -0.38)
    end, halfway)
    for key in pairs(held) do
        hold(key, false)
    end
end

--- Pushes the stick towards that place with the first finger.
function hands.push(stick, x, z, halfway)
    local middle = hands.middle(stick)
    local place = middle
    Input.PostTouch(0, Phase.Began, place)
    go(x, z, function(way)
        place = middle + Vector2(way.x, way.z) * 60
        Input.PostTouch(0, Phase.Moved, place)
    end, halfway)
    Input.PostTouch(0, Phase.Ended, place)
end

return hands
