-- Messages that the scripts handle themselves, by command id.
Net = {handlers = {}}

function Net:Bind(cmd, handler)
    self.handlers[cmd] = handler
end

function Net:OnRegisterMsgType() end

function Net:OnDispatchMsg(cmd, buffer)
    local handler = self.handlers[cmd]
    if handler then handler(buffer) end
end
