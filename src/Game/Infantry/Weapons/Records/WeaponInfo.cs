namespace Vantrel.Core.FPS;

public enum EWeaponType { SECONDARY = 0, SMG = 1, ASSAULT = 2, LMG = 3, MARKSMAN = 4, SNIPER = 5, UTILTY = 6 }

/// <summary>A soldier's weapon as the catalogue lists it. Its <see cref="WeaponData"/> says how it shoots.</summary>
[StoredName("WeaponInfo")]
public sealed class WeaponInfo : VehicleInfo
{
    public AssetProp weaponDataProp = new();
    public DisplayWeaponProperty weaponProperty = new();
    public EWeaponType weaponType;

    // The author's recommendations. No rule uses them.
    public bool canBotUse = true;
    public bool canAttackArmy = true;
    public bool canAttackTank;
    public bool canAttackFlight;
    public bool canAttackBoat;
    public bool isThrowable;

    /// <summary>The lowest and the highest rank of the battles that allow it.</summary>
    public Vector2 supportRanks = new(1, 15);

    public WeaponInfo() => type = Type.ArmyWeapon;

    public string GetWeaponDataLoadABName() => $"{GetLoadGUID()}.{WeaponData.GetExtension()}";

    public bool SupportsRanks((int Min, int Max) ranks) => supportRanks.X <= ranks.Max && supportRanks.Y >= ranks.Min;

    /// <summary>Properties of a weapon that screens show.</summary>
    public sealed class DisplayWeaponProperty
    {
        /// <summary>Shots a minute.</summary>
        public int rateOfFire;
        public int magazineSize;
    }
}
