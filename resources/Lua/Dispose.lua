-- Runs when the client shuts down, before the environment is closed.
ModelManager:Reset()
