using System.Text;
using Vantrel.Core;

namespace Vantrel.Data;

/// <summary>The kinds of configuration records. Files contain their numbers.</summary>
[LuaApi]
public enum EConfigType
{
    ResourceTable = -1001,
    WaveMission = 1001,
    CaptureZone = 1002,
    WarZone = 1003,
    Material = 2001,
    ModeMisc = 3001,
    PresetServer = 4001,
    PresetQueue = 4002
}

/// <summary>
/// A configuration record, such as a game mode, its card on the selection screen or a queue of vehicles. Each is a separate
/// file "*.bytes", which may come with pictures and templates.
/// </summary>
[StoredName("Vantrel.Data.SerializedGameConfig")]
[LuaApi]
public class SerializedGameConfig
{
    /// <summary>The stored name of the record's class.</summary>
    public string className = "";
    public string guid = "";

    /// <summary>Records that are off stay out of lists.</summary>
    public bool isEnable = true;

    public virtual EConfigType GetConfigType() => 0;
    public virtual string GetName() => "";
    public virtual string GetGuid() => guid;
    public virtual void SetGuid(string value) => guid = value;

    /// <summary>The assets that its bundle has to hold.</summary>
    public virtual string[] GetBundleGuids() => [];

    /// <summary>The record's folder in a package.</summary>
    [NotForLua]
    public virtual string GetSaveFolder() => "Default";

    /// <summary>The record as JSON that names its class.</summary>
    public static string Serialize(SerializedGameConfig record)
    {
        record.className = TypeNames.NameOf(record.GetType());
        return RecordJson.Write(record);
    }

    public static SerializedGameConfig Deserialize(string json) => ConfigBinaryFormatter.Deserialize(Encoding.UTF8.GetBytes(json));

    /// <summary>
    /// Passes an asset of the record to a callback, for scripts. If the game does not know the record, the callback is not called.
    /// </summary>
    public void LoadAssetAsync<T>(string fileName, Action<T?>? callback) where T : EngineObject
    {
        if (ConfigManager.Instance.GetMemoryData(guid, GetName()) is { } config)
            Call(config.LoadAssetAsync<T>(fileName)).Forget($"Loading {fileName}");

        async Task Call(Task<T?> load)
        {
            T? asset = await load;
            callback?.Invoke(asset);
        }
    }

    /// <summary>An asset that came with the record. Null if it cannot be loaded.</summary>
    public Task<T?> LoadAssetAsync<T>(string fileName) where T : EngineObject =>
        ConfigManager.Instance.GetMemoryData(guid, GetName())?.LoadAssetAsync<T>(fileName) ?? Task.FromResult<T?>(null);
}
