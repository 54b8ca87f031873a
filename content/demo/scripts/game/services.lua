-- What the platform does for the game, one after the other: a voice message, a photo, a picture of the screen and a
-- payment. For trying them out: ./run -- services
local sdk = native.GameSdkProxy.instance
local routines = require("game.routines")
local wait = routines.wait

local services = {}

--- Calls `start` with a function, and gives what that function is called with; nothing after ten seconds.
local function await(start)
    local answer
    start(function(...) answer = { ... } end)
    local stop = native.Clock.realtimeSinceStartup + 10
    while not answer and native.Clock.realtimeSinceStartup < stop do
        coroutine.yield()
    end
    return table.unpack(answer or {})
end

--- Puts a picture into the middle of the screen.
local function show(texture)
    local layer = native.XGUIManager.Instance:LuaInitLayer(3, "Services", 0, 2)
    local picture = native.SceneObject("Photo")
    picture:AddComponent("RectTransform"):SetParent(layer.transform, false)
    picture:AddComponent("RawImage").texture = texture
    print_info(("The photo that came back is %d x %d"):format(texture.width, texture.height))
end

--- Records, sends the message, fetches it again by its id and plays it.
function services.voice()
    local voice = native.EngineVoiceManager.instance
    voice:loginSdk('{"player_id": "10001", "player_name": "小明 & friends", "server_id": "1"}', 8000)
    if voice:RequestPermissions() ~= 0 then
        wait(1) -- the player answers
    end
    voice:StartRecord()
    wait(1.5)
    local item, code = await(function(done)
        voice:SetHold(done)
        voice:SetErrHold(function(error) done(nil, error) end)
        voice:StopRecord(true)
    end)
    if not item then
        return print_info("No voice message: " .. tostring(code))
    end
    print_info(("The voice message %s takes %.1f seconds"):format(item.fid, item.second))
    await(function(done)
        voice:SetPlayComplete(done)
        voice:DownVoice(item.fid, item.second)
    end)
    print_info("The voice message was heard")
end

--- Takes one from the album, makes it small, sends it and shows what comes back.
function services.photo()
    local album = native.SceneObject("UploadPhoto"):AddComponent("UploadPhoto")
    local photo = await(function(done) album:OpenAlbum(done, nil) end)
    if not photo then
        return print_info("No photo")
    end
    local cut = native.ImageExtensionUtil.CutTexture2D(photo, 0.5)
    local quality = await(function(done)
        album.CompressFunc:AddListener(done)
        album:CompressTexture(cut, 20000)
    end)
    local file = cut:EncodeJpg(quality)
    print_info(("The photo has %d bytes at quality %d"):format(#file, quality))
    local request, json = native.WebSCRequest, nil
    json = await(function(done) request.PostImage({ player = "10001" }, file, done, done) end)
    local id = json:match('"imageId":%s*"([^"]+)"')
    local sent = native.Texture(1, 1)
    sent:Load(await(function(done) request.GetImage({ imageId = id }, done, done) end))
    show(sent)
end

function services.capture()
    local pictures = native.ImageExtensionUtil.instance
    await(function(done)
        pictures.onCaptureEvent = done
        pictures:ApplyScreenCapturer("services.png")
    end)
    pictures:CacheScreenCapturer("services.png")
    wait(0.2)
    print_info("The screen is saved as " .. pictures:GetExsitImagePath("services.png"))
end

--- Whoever runs the game takes the payment: the phone's SDK, or a PC platform.
function services.pay()
    if native.GameSdkData.PfState.name == "CJ360" then
        print_info("The 360 platform takes the payment: " .. tostring(sdk:ShowIapPayWnd("10001", "s1", "6")))
    else
        sdk:Pay("order-1", "1", "valley", "10001", "", "1", "0", "小明", 600, 10, "60 gems", "gems", "gems", "1", "")
        print_info("The payment is ordered")
    end
end

function services.start()
    routines.start(function()
        for _, name in ipairs({ "voice", "photo", "capture", "pay" }) do
            services[name]()
        end
        print_info("All services were tried")
    end)
end

return services
