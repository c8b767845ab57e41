namespace Vantrel.Core;

/// <summary>Kinds of messages on the vehicle's display.</summary>
public enum UIEvent { Repair = 0, Capture = 1, Restore = 2, Message = 3 }

/// <summary>What the number keys select.</summary>
public enum ENumericalKeyType { Ammunition = 0, Repair = 1, SubstituteCrew = 2 }

/// <summary>Calls to the team.</summary>
[LuaApi]
public enum EClientTacticAction
{
    Attack = 1, Defence = 2, Agree = 3, Negative = 4, Help = 5, CaptureBase = 6, FollowMe = 7,
    AttackAPoint = 8, AttackBPoint = 9, AttackCPoint = 10, AttackDPoint = 11, WellDone = 12, AttackBwd = 13,
    AttackEPoint = 14, AttackFPoint = 15, CancelCommands = 16
}

/// <summary>Entries of the vehicle menu.</summary>
public enum EVehicleAction
{
    Cancel = 0, ToggleStabilizer = 1, ToggleModuleXRay = 2, ToggleBinocular = 3, ToggleReloadState = 4,
    ToggleZoomPointType = 5, ToggleCommanderPose = 6, ToggleHatch = 7, ToggleAutoSupplyRack = 8,
    ToggleInterior = 9, ToggleBeam = 10, ToggleLeftBlink = 11, ToggleRightBlink = 12
}

/// <summary>The player's unit was hit. The direction points from the attacker to the unit.</summary>
public sealed class IndicatorEvent : IVtrEvent
{
    public Vector3 inDir;
    public bool isPierced;
}

/// <summary>A projectile has left its weapon. It has not moved yet.</summary>
public sealed class BulletSpawnedEvent : IVtrEvent
{
    public BulletComponent? Bullet;

    public override void OnRecycled() => Bullet = null;
}

/// <summary>Shows or hides a persistent message on the vehicle's display.</summary>
public sealed class ActiveMessageEvent : IVtrEvent
{
    public UIEvent eEvent;
    public bool state;
}

public sealed class UpdateMessageEvent : IVtrEvent
{
    public UIEvent eEvent;
    public string content = "";
}

/// <summary>A short note to the player.</summary>
public sealed class ShowGameNoteEvent : IVtrEvent
{
    public string content = "";
}

/// <summary>The crew has measured the range.</summary>
public sealed class TankCrewSightSkillEvent : IVtrEvent
{
    public bool IsAutoFireAngle;
    public float FireAngle;
    public float FireDistance;

    /// <summary>The shell for which the angle was computed. The gun may be loaded with another kind by now.</summary>
    public BulletData? Shell;
}

public sealed class GunElevationChangeEvent : IVtrEvent
{
    public float Delta;
}

public sealed class GunElevationResetEvent : IVtrEvent;

/// <summary>A number key was pressed. <see cref="Index"/> is its number minus one.</summary>
public sealed class NumericalKeyEvent : IVtrEvent
{
    public ENumericalKeyType NumericalKeyType;
    public int Index;
}

public sealed class ToggleManualRepairUIEvent : IVtrEvent
{
    public bool IsShow;
}

public sealed class ToggleCrewUIEvent : IVtrEvent
{
    public bool IsShow;
}

public sealed class ClientTacticActionClickEvent : IVtrEvent
{
    public EClientTacticAction ClientTacticAction;
}

public sealed class ClientVehicleActionClickEvent : IVtrEvent
{
    public EVehicleAction VehicleAction;
}
