namespace Vantrel.Core;

/// <summary>Rings on the barrel that count kills.</summary>
[StoredName("GunMarkData")]
public sealed class GunMarkData : RecordAsset
{
    public string guid = "";
    public NationType nationType;
    public List<Texture> variants = [];
}

/// <summary>The rings that the player has chosen for a vehicle.</summary>
public sealed class VehicleGunMarkData
{
    public string vehicleGuid = "";
    public string gunMarkDataGuid = "";
    public int variantIndex;

    /// <summary>From the muzzle back along the barrel, and across it. The first is negative for a gun that fires from its rear end.</summary>
    public float forwardOffset = 0.5f;
    public float verticalOffset;
    public float scale = 0.5f;

    public VehicleGunMarkData Copy() => (VehicleGunMarkData)MemberwiseClone();
}
