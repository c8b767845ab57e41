namespace Vantrel.Core;

/// <summary>What destroys a vehicle: the loss of modules, of either modules or hit points, or of hit points.</summary>
public enum EDamageMode { ModuleBased = 0, HybridHealthModuleBased = 1, HealthBased = 2 }

public enum ShellStrength { low = 0, standard = 1, high = 2 }

public enum EGameDifficult { Arcade = 0, Realistic = 1 }

/// <summary>The rules of a battle.</summary>
public struct GameData()
{
    public EDamageMode damageMode = EDamageMode.ModuleBased;
    public ShellStrength shellStrength = ShellStrength.low;

    /// <summary>Factor of the repair time.</summary>
    public float repairTimeCoff = 1;
    public bool isAllowAutoAim = true;
    public bool isMoonGravity;

    /// <summary>In m/s², while <see cref="isMoonGravity"/> is on.</summary>
    public float moonGravity = 3.5f;

    /// <summary>Whether the crosshair shows the chance of penetration.</summary>
    public bool displayPenetration = true;

    /// <summary>Whether movement and firing widen a gun's dispersion.</summary>
    public bool dispersionMode;
    public EGameDifficult rangeFinder = EGameDifficult.Realistic;
    public EGameDifficult zoomRatio = EGameDifficult.Realistic;
    public bool botSmoke = true;
}
