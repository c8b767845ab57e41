namespace Vantrel.Core.FPS;

/// <summary>A single picture in the centre, or four lines that move apart with the spread.</summary>
public enum ECrosshairType { Static = 0, Dynamic = 1 }

/// <summary>The crosshair of a weapon: from the hip, and while aiming.</summary>
[StoredName("FPWeaponCrosshairData")]
public sealed class FPWeaponCrosshairData : ToolBarScriptableObject
{
    public Color NormalColor = new(1, 1, 1);
    public Color OnEntityColor = new(1, 0, 0);
    public ECrosshairType crossHairType;
    public StaticCrosshairSettings? StaticCrosshair;
    public DynamicCrosshairSettings? DynamicCrosshair;

    /// <summary>A shot moves the lines towards this multiple of their distance.</summary>
    public float PunchSize = 2;

    /// <summary>Speed of the lines, as a multiple of their usual distance per second.</summary>
    public float MoveSpeed = 3;

    public bool ShowWhenAiming;
    public ECrosshairType aimCrosshairType;
    public Color AimNormalColor = new(1, 1, 1);
    public StaticCrosshairSettings? AimStaticCrosshair = new();
    public DynamicCrosshairSettings? AimDynamicCrosshair;
    public float AimPunchSize = 1.5f;
    public float AimMoveSpeed = 5;

    public bool isHipStatic => crossHairType == ECrosshairType.Static;
    public bool isAimStatic => aimCrosshairType == ECrosshairType.Static;
    public bool showAimStatic => ShowWhenAiming && isAimStatic;
    public bool showAimDynamic => ShowWhenAiming && !isAimStatic;
}

public sealed class StaticCrosshairSettings
{
    /// <summary>The picture of the crosshair; null for the usual one.</summary>
    public Texture? overrideSprite;

    /// <summary>In units of the interface.</summary>
    public Vector2 size = new(64);
}

public sealed class DynamicCrosshairSettings
{
    public bool isShowUp;
    public Texture? overrideUpSprite;
    public bool isShowDown;
    public Texture? overrideDownSprite;
    public bool isShowRight;
    public Texture? overrideRightSprite;
    public bool isShowLeft;
    public Texture? overrideLeftSprite;
}
