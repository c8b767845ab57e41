namespace Vantrel.Core;

/// <summary>What bots think about.</summary>
[LuaApi]
public static class BotAPI
{
    /// <summary>A new mind for a ground vehicle: it patrols, takes ground and fights.</summary>
    public static TankBotTaskLogic GetTankBotTaskLogic() => new();

    /// <summary>Teaches a bot whose vehicle stands ready to take zones. Which one, the task says.</summary>
    public static CaptureZoneTask AddCaptureTaskToBot(TankBotTaskLogic logic) =>
        logic.GetContainer()?.AddTask<CaptureZoneTask>() ?? throw new InvalidOperationException("The bot's vehicle does not stand ready yet. Wait for its OnVehicleLoaded.");
}
