-- Story lines about the login and purchases through the phone's channel (its app store).
local Tell = Read("Lua/Play/Diary").Tell
local events = {}

function events.GE_PLAYER_DATA_INIT()
    local channel = SDKMgr.Instance
    if channel:IsSDKLogin() then
        Tell("Has logged in through the phone's channel as " .. channel:GetExtName(ThirdParty_ParamType.TP_UID))
    end
end

function events.GE_THIRDPARTY_PAY(event)
    local bought = ConfigData.Table "t_diamond"[event.intParameter1]
    if event.intParameter == 1 and bought then Tell("Buys a " .. bought.commodity_name:lower()) end
end

return events
