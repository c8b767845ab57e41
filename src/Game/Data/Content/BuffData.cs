namespace Vantrel.Core;

/// <summary>A buff that the player can mount on a vehicle.</summary>
public abstract class BuffData : RecordAsset
{
    [Stored] private string _guid = "";

    /// <summary>Text key of the name.</summary>
    [Stored] private string _buffName = "";

    public string GetGuid() => _guid;

    public void SetGuid(string guid) => _guid = guid;

    public void SetBuffName(string key) => _buffName = key;

    public string GetDisplayName() => LocalizationManager.Get(_buffName);
}

/// <summary>A piece of equipment.</summary>
[StoredName("EquipmentBuffData")]
public sealed class EquipmentBuffData : BuffData
{
    public SerializableBuffCasterRef[] buffRefs = [];
    public SerializableBuffCaster[] buffs = [];

    public SerializableBuffCasterRef[] GetBuffRefs() => buffRefs;
}

/// <summary>A piece of equipment in the player's profile.</summary>
public sealed class EquipmentStorageData
{
    public string equipmentGuid = "";

    /// <summary>The vehicle on which it is mounted, or empty.</summary>
    public string mountedVehicleGuid = "";
}
