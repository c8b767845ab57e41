namespace Vantrel.Core;

/// <summary>Raised when the ammunition editor was closed, and the loadout may have changed.</summary>
public sealed class AmmunitionChangedEvent : IVtrEvent;

public sealed class GarageCollectionChangedEvent : IVtrEvent;

/// <summary>Raised when the player has clicked into the garage, with the ray of the click.</summary>
public sealed class GarageTouchRayEvent : IVtrEvent
{
    public Ray CameraRay;
}

public sealed class GarageVehicleBrowseChangedEvent : IVtrEvent;

public sealed class VehicleFlagFilterChangedEvent : IVtrEvent;

/// <summary>Raised when the player has chosen a flag, portrait or title.</summary>
public sealed class GarageProfileChangedEvent : IVtrEvent;

public sealed class GarageHeroCameraToggledEvent : IVtrEvent
{
    public bool IsActive;
}

/// <summary>Fades a dark mask in or out between two shots of the showcase.</summary>
public sealed class GarageHeroFadeEvent : IVtrEvent
{
    public bool FadeIn;
}

/// <summary>Reports progress towards an avatar title to the account server.</summary>
public sealed class AvatarTitleAchievementSyncEvent : IVtrEvent
{
    public string GooglePlayAchievementId = "";
    public bool IsIncremental;
    public int CurrentSteps;
    public int TotalSteps;
}
