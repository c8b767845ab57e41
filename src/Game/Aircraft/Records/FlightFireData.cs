namespace Vantrel.Core;

/// <summary>A group of weapons of one kind: the guns in the wings, the rockets below them.</summary>
public sealed class FlightFireData
{
    public string weaponName = "";

    /// <summary>Whether the weapons fire in turn, not all at once.</summary>
    public bool isFireTurns;

    /// <summary>Names of the muzzles. Their number is the number of weapons in the group.</summary>
    public string[] firePoints = [];
    public KeyType keyType;
    public FlightBulletAssemble? bulletAssemble;

    /// <summary>Shots of each weapon before it has to reload.</summary>
    public int capacity = 360;

    /// <summary>Seconds between two shots of a weapon, and the heat at which it has to pause, in seconds of fire.</summary>
    public float fireRate = 0.1f;
    public float fireEndureTime = 3;

    /// <summary>Deviation that 95 % of the shots stay within, in metres at 100 metres.</summary>
    public float dispersion = 0.1f;
    public BulletSndxSound? sndxBulletSound;

    /// <summary>Whether the guns of the group converge on one point ahead.</summary>
    public bool enableConvergence = true;

    /// <summary>Whether the display shows where the weapons point.</summary>
    public bool hasFireCircle;

    /// <summary>Whether a weapon fires only while it points within this many degrees of the turrets' target.</summary>
    public bool isInRangeFire;
    public float inRangeFireDegree = 5;
    public InstanceLuaBehaviorConfig[]? vehicleLuaBehaviors;

    /// <summary>Machine guns and cannon share a trigger; bombs and rockets have one each.</summary>
    public enum KeyType { MachineGun = 0, Cannon = 1, Bomb = 2, Rocket = 3 }

    public bool IsGun => keyType is KeyType.MachineGun or KeyType.Cannon;

    // For all weapons of the group.
    public int TotalCapacity => capacity * firePoints.Length;
    public float RoundsPerMinute => fireRate > 0 ? 60 / fireRate * firePoints.Length : 0;
    public IReadOnlyList<BulletData> Bullets => bulletAssemble?.bullets ?? [];
}

/// <summary>A belt, whose rounds are fired in this order, again and again.</summary>
[StoredName("FlightBulletAssemble")]
public sealed class FlightBulletAssemble : ToolBarScriptableObject
{
    public string description = "";
    public BulletData[] bullets = [];
}
