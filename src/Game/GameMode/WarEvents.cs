namespace Vantrel.Core;

/// <summary>Raised when the player has lost a vehicle. Carries the seconds until the player may enter a vehicle again.</summary>
public sealed class CaptureZoneCoolDownEvent : IVtrEvent
{
    public float CoolDownSeconds;
}

/// <summary>Reports the player's present supply points.</summary>
public sealed class WarZoneUpdateSPEvent : IVtrEvent
{
    public int SP;
}

public sealed class WarZonePickBarEvent : IVtrEvent
{
    public bool IsVisible;
    public List<VehicleInfo>? VehicleList;
}

public sealed class WarZoneSpawnRequestEvent : IVtrEvent
{
    public VehicleInfo? VehicleInfo;
}

/// <summary>Raised when the player can only watch from now on. Offers the return to the garage.</summary>
public sealed class WarZoneShowReturnHintEvent : IVtrEvent;

/// <summary>Reports supply points that the player has earned, and the reason.</summary>
public sealed class WarZoneSPRewardEvent : IVtrEvent
{
    public int Amount;
    public string Reason = "";
}

public sealed class StandardWarPickBarEvent : IVtrEvent
{
    public bool IsVisible;
    public List<VehicleInfo>? VehicleList;
}

public sealed class StandardWarSpawnRequestEvent : IVtrEvent
{
    public VehicleInfo? VehicleInfo;
}

public sealed class StandardWarAvailableVehiclesChangedEvent : IVtrEvent
{
    public List<VehicleInfo>? VehicleList;
}

/// <summary>Requests that the next drag on the screen draws a selection box.</summary>
public sealed class GameModeStartBoxSelectionEvent : IVtrEvent;

/// <summary>Raised when the requested selection box has been finished or cancelled.</summary>
public sealed class GameModeEndBoxSelectionEvent : IVtrEvent;

/// <summary>Carries the finished selection box, in pixels. An additive one keeps the earlier selection.</summary>
public sealed class GameModeCompleteBoxSelectionEvent : IVtrEvent
{
    public Vector3 StartPoint;
    public Vector3 EndPoint;
    public bool Additive;
}

/// <summary>Draws, moves or hides the selection box.</summary>
public sealed class GameModeSelectionBoxEvent : IVtrEvent
{
    public Vector2 StartPoint;
    public Vector2 EndPoint;
    public bool Visible;
}
