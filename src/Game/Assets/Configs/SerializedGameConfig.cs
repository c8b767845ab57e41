namespace Vantrel.Data;

/// <summary>The kinds of configuration records. Their numbers stand in files.</summary>
public enum EConfigType
{
    WaveMission = 1001,
    CaptureZone = 1002,
    WarZone = 1003,
    Material = 2001,
    ModeMisc = 3001,
    PresetServer = 4001,
    PresetQueue = 4002
}

/// <summary>
/// Something that packages configure: a game mode, its card on the selection screen, a queue of vehicles. Each is a file
/// "*.bytes" of its own, which may bring pictures and templates.
/// </summary>
[StoredName("Vantrel.Data.SerializedGameConfig")]
public class SerializedGameConfig
{
    /// <summary>The stored name of the record's class.</summary>
    public string className = "";
    public string guid = "";

    /// <summary>Records that are off stay out of lists.</summary>
    public bool isEnable = true;

    public virtual EConfigType GetConfigType() => 0;
    public virtual string GetName() => "";

    /// <summary>Something that came with the record. Null if it brought no such thing.</summary>
    public Task<T?> LoadAssetAsync<T>(string fileName) where T : EngineObject =>
        ConfigManager.Instance.GetMemoryData(guid, GetName())?.LoadAssetAsync<T>(fileName) ?? Task.FromResult<T?>(null);
}
