namespace Vantrel.Core;

/// <summary>Tells the player what happens, through the feed, the middle of the screen and the line of rewards.</summary>
[LuaApi]
public static class InformationUtil
{
    public static void SendInformation(string title, string information) => Send(title, information, unit: null);

    public static void SendCenterInformation(string information)
    {
        GameModeCenterInformationEvent message = RecyclableVtrEvent.Get<GameModeCenterInformationEvent>();
        message.Information = information;
        VtrEventManager.DispatchEvent(message);
    }

    /// <summary>Shows a short note, such as "Engine (I): Off". For events that nothing else on the screen shows.</summary>
    [NotForLua]
    public static void SendNote(string text, InputAction? key = null, string state = "")
    {
        string sign = key is null || InputActionManager.IsTouchScreen() ? "" : key.GetCertainDisplayString();
        string about = sign.Length > 0 ? $"{text} ({sign})" : text;
        VtrEventManager.DispatchEvent(new ShowGameNoteEvent { content = state.Length > 0 ? LocalizationManager.Label(about, state) : about });
    }

    /// <summary>
    /// Tells the player that the next unit waits for a free start point. The note stays for two seconds, so a longer wait repeats it.
    /// </summary>
    /// <param name="hasStarts">False if the map has no start points for such units, so that the wait would never end.</param>
    [NotForLua]
    public static void SendWaitingForStart(bool hasStarts) => SendCenterInformation(LocalizationManager.Get(hasStarts ? "WaitingForStart" : "VehicleNotForMap"));

    public static void SendRewardInformation(string information) => VtrEventManager.DispatchEvent(new GameModeRewardInformationEvent { Information = information });

    /// <summary>Reports progress on a module of the local player's vehicle: the seconds that are left, or that it is done.</summary>
    public static void SendModuleInformation(string title, InternalModule internalModule, float duration)
    {
        if (internalModule.GetOwner() is not { IsActingForPlayer: true })
            return;

        string state = duration <= 0 ? LocalizationManager.Get("Completed") : $"{MathF.Round(duration)} {LocalizationManager.Get("Second")}";
        Send(title, LocalizationManager.Label(internalModule.GetDisplayName(), state), internalModule.GetOwner());
    }

    /// <summary>Shows a call to the team: the action's name, or the extra message if there is one.</summary>
    public static void SendCommandInformation(EClientTacticAction tacticAction, string? extraMessage) =>
        SendInformation(LocalizationManager.Get("Command"), string.IsNullOrEmpty(extraMessage) ? LocalizationManager.Get(tacticAction.ToString()) : extraMessage);

    private static void Send(string title, string information, BaseInitSystem? unit) =>
        VtrEventManager.DispatchEvent(new GameModeInformationEvent { Title = title, Information = information, Unit = unit });
}
