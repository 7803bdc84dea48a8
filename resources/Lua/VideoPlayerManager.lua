-- Nothing is drawn here: the address tells what would be seen.
VideoPlayerManager = {}

function VideoPlayerManager:PlayVideoByURL(address) print("Video: " .. address) end
