namespace Vantrel.Core;

/// <summary>Gives bots their tasks.</summary>
[LuaApi]
public static class BotAPI
{
    /// <summary>Makes the logic of an ordinary bot for a ground vehicle, which patrols and fights.</summary>
    public static TankBotTaskLogic GetTankBotTaskLogic() => new();

    /// <summary>Makes a bot capture a zone: set the ZoneId of the task. The bot's vehicle must be ready.</summary>
    public static CaptureZoneTask AddCaptureTaskToBot(TankBotTaskLogic logic) =>
        logic.GetContainer()?.AddTask<CaptureZoneTask>() ?? throw new InvalidOperationException("The bot's vehicle does not stand ready yet. Wait for its OnVehicleLoaded.");
}
