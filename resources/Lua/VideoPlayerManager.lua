-- This client shows no videos. It prints their address instead.
VideoPlayerManager = {}

function VideoPlayerManager:PlayVideoByURL(address) print("Video: " .. address) end
