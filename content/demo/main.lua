-- The demo's first script. Change a line, start again with ./run, and see the difference: nothing is built anew.

local Vector3, Color, SceneObject = native.Vector3, native.Color, native.SceneObject

--- A box with a mesh and a colour of its own.
local function box(name, position, size, color)
    local vertices, triangles = {}, {}
    -- Each side has corners of its own, so that its light is even.
    for axis = 0, 2 do
        for _, side in ipairs { -0.5, 0.5 } do
            local first = #vertices
            for corner = 0, 3 do
                local u, v = corner % 3 == 0 and -0.5 or 0.5, corner < 2 and -0.5 or 0.5
                local point = { side, u, v }
                vertices[#vertices + 1] =
                    Vector3(point[(3 - axis) % 3 + 1], point[(4 - axis) % 3 + 1], point[(5 - axis) % 3 + 1])
            end
            for _, corner in ipairs(side > 0 and { 0, 1, 2, 2, 3, 0 } or { 0, 2, 1, 2, 0, 3 }) do
                triangles[#triangles + 1] = first + corner
            end
        end
    end
    local mesh = native.Mesh()
    mesh.vertices = vertices
    mesh.triangles = triangles
    mesh:RecalculateNormals()
    mesh:RecalculateBounds()

    local object = SceneObject(name)
    object.transform.position = position
    object.transform.localScale = size
    object:AddComponent("MeshFilter").mesh = mesh
    local material = native.Material(native.Resources.Load("Building"))
    material.color = color
    object:AddComponent("MeshRenderer").sharedMaterial = material
    return object
end

local function light()
    local sun = SceneObject("sun")
    sun.transform.eulerAngles = Vector3(50, -40, 0)
    local rays = sun:AddComponent("Light")
    rays.type, rays.intensity = native.LightType.Directional, 1.1

    local environment = native.Environment.current
    environment.sun = rays
    environment.ambientLight = Color(0.35, 0.38, 0.45)
    environment.fog = true
    environment.fogColor = Color(0.62, 0.72, 0.82)
    environment.fogStart, environment.fogEnd = 15, 60
end

local function camera()
    local object = SceneObject("camera")
    object.tag = "MainCamera"
    local view = object:AddComponent("Camera")
    view.clearMode = native.CameraClear.Color
    view.backgroundColor = Color(0.62, 0.72, 0.82)
    return object
end

local function label(text)
    local screen = SceneObject("screen")
    screen:AddComponent("Canvas")
    local object = SceneObject("label", screen.transform)
    local place = object:AddComponent("RectTransform")
    place.anchorMin, place.anchorMax = native.Vector2(0, 1), native.Vector2(0, 1)
    place.pivot = native.Vector2(0, 1)
    place.anchoredPosition = native.Vector2(24, -20)
    place.sizeDelta = native.Vector2(700, 60)
    local line = object:AddComponent("Text")
    line.font = native.Font.packaged
    line.fontSize = 30
    line.text = text
    return line
end

light()
box("ground", Vector3(0, -0.5, 0), Vector3(80, 1, 80), Color(0.42, 0.55, 0.35))
local boxes = {}
for i = 0, 11 do
    local angle = i * math.pi / 6
    local height = 1 + i % 4
    boxes[#boxes + 1] = box("box" .. i, Vector3(math.sin(angle) * 6, height / 2, math.cos(angle) * 6),
        Vector3(1.2, height, 1.2), Color(0.3 + i / 20, 0.5, 0.9 - i / 20))
end

local eye = camera()
local line = label("virad 你好")

--- Walks the camera around the boxes, and turns them.
local function walk()
    while true do
        local angle = native.Clock.time * 0.4
        eye.transform.position = Vector3(math.sin(angle) * 15, 6, math.cos(angle) * 15)
        eye.transform:LookAt(Vector3(0, 1, 0))
        for _, object in ipairs(boxes) do
            object.transform:Rotate(Vector3(0, 60 * native.Clock.deltaTime, 0))
        end
        coroutine.yield()
    end
end
native.TimerManager.AddCoroutine(native.util.routine(walk))
native.TimerManager.AddTimer(function()
    line.text = ("virad 你好  %d fps"):format(native.FDeltaFPS.Instance.Fps)
end, 1, 0)
native.XLogger.INFO("The demo is running")
