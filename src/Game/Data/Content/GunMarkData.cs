namespace Vantrel.Core;

/// <summary>Kill marks on the gun's barrel.</summary>
[StoredName("GunMarkData")]
public sealed class GunMarkData : RecordAsset
{
    public string guid = "";
    public NationType nationType;
    public List<Texture> variants = [];
}

/// <summary>The kill marks that the player has chosen for a vehicle.</summary>
public sealed class VehicleGunMarkData
{
    public string vehicleGuid = "";
    public string gunMarkDataGuid = "";
    public int variantIndex;

    /// <summary>Offsets of the marks: along the barrel, from the muzzle backwards, and across it.</summary>
    public float forwardOffset = 0.5f;
    public float verticalOffset;
    public float scale = 0.5f;

    public VehicleGunMarkData Copy() => (VehicleGunMarkData)MemberwiseClone();
}
