namespace Vantrel.Core;

/// <summary>Requests to leave the game mode. The player is asked first if that would lose work.</summary>
public sealed class ModeRequestExitModeEvent : IVtrEvent;

/// <summary>Raised after the mode was left.</summary>
public sealed class ModeExitedEvent : IVtrEvent;

/// <summary>Raised when the battle is over. Carries the local player's results.</summary>
public sealed class ModeShowVictoryOrDefeatEvent : IVtrEvent
{
    public bool IsVictory;
    public int Kills;
    public int Damage;
    public int BlockedDamage;
}

public sealed class ModeToggleScoreEvent : IVtrEvent
{
    public bool IsShownScore;
}

/// <summary>Counts down on the screen, then calls back. Title and description are text keys or finished texts.</summary>
public sealed class ModeCountDownEvent : IVtrEvent
{
    public int CountDown;
    public string CountDownTitle = "";
    public string CountDownDescription = "";
    public Action? Callback;
}

/// <summary>Adds a button to the battle's menu; its name is a text key.</summary>
public sealed class ModeAddCustomMenuOptionEvent : IVtrEvent
{
    /// <summary>The mod that adds the button; empty for the game itself.</summary>
    public string Mod = "";
    public string OptionName = "";
    public Action? Callback;
}

public sealed class ModeRemoveCustomMenuOptionEvent : IVtrEvent
{
    public string Mod = "";
    public string OptionName = "";
}

/// <summary>Opens the battle's menu, or closes it.</summary>
public sealed class ModeMenuToggleEvent : IVtrEvent;

/// <summary>The two scores, and those that would fill their bars.</summary>
public sealed class GameModeUpdateGameScoreEvent : IVtrEvent
{
    public int FriendTeamScore;
    public int EnemyTeamScore;
    public int TotalFriendTeamScore;
    public int TotalEnemyTeamScore;
}

/// <summary>A line for the feed of the battle.</summary>
public sealed class GameModeInformationEvent : IVtrEvent
{
    public string Title = "";
    public string Information = "";

    /// <summary>If set, the feed shows the line only while this unit lives.</summary>
    public BaseInitSystem? Unit;

    public string Line => $"[{Title}] {Information}";
}

/// <summary>A message in the middle of the screen.</summary>
public sealed class GameModeCenterInformationEvent : IVtrEvent
{
    public string Information = "";
}

/// <summary>A message about what the player has just achieved.</summary>
public sealed class GameModeRewardInformationEvent : IVtrEvent
{
    public string Information = "";
}

/// <summary>Shows the loading mask with the name of a vehicle, or hides it.</summary>
public sealed class GameModeLoadingVehicleEvent : IVtrEvent
{
    public string VehicleName = "";
    public bool IsLoading;
    public bool IsFromMod;
}

public sealed class BattleChatReceiveEvent : IVtrEvent
{
    public string Message = "";
    public bool IsTacticAction;
}

/// <summary>Reports that capture zones were added or removed.</summary>
public sealed class RefreshCaptureFlagEvent : IVtrEvent;

/// <summary>Asks the HUD to refresh the status of a capture zone.</summary>
public sealed class RefreshCaptureFlagStatusEvent : IVtrEvent
{
    public long Index;
}

/// <summary>Raised when the reward screen selects one of the player's vehicles, which then appears on the stage.</summary>
public sealed class BattleRewardSpawnVehicleEvent : IVtrEvent
{
    public BattleRewardData? Data;
}

public sealed class BattleRewardModuleToggleEvent : IVtrEvent
{
    public bool State;
}

public sealed class CaptureZonePickBarVisibilityEvent : IVtrEvent
{
    public bool IsVisible;
}

/// <summary>Sets the vehicles with which the player may enter the battle.</summary>
public sealed class CaptureZoneSetVehicleListEvent : IVtrEvent
{
    public List<VehicleInfo>? VehicleList;
}

/// <summary>Requests to enter the battle at a zone. If the side does not hold it, the mode chooses one that it holds.</summary>
public sealed class CaptureZoneSpawnRequestEvent : IVtrEvent
{
    public VehicleInfo? VehicleInfo;
    public long PointIndex;
}

/// <summary>The player has chosen a vehicle in the battle's list.</summary>
[LuaApi]
public sealed class VehiclePickEvent : IVtrEvent
{
    public VehicleInfo? VehicleInfo;

    /// <summary>Raises the event. The object comes from a pool: a script that stores it and uses it later gets an error.</summary>
    internal static void Raise(VehicleInfo? vehicle)
    {
        VehiclePickEvent pick = RecyclableVtrEvent.Get<VehiclePickEvent>();
        pick.VehicleInfo = vehicle;
        VtrEventManager.DispatchEvent(pick);
    }
}
