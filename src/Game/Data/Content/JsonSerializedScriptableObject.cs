namespace Vantrel.Core;

/// <summary>
/// Serializes any content record as one line that cannot be edited by accident. It protects nothing: the key is in every copy of the game.
/// References to pictures and other assets are lost.
/// </summary>
public sealed class JsonSerializedScriptableObject
{
    private static readonly string Key = BuildSetting.Get("RecordKey");
    private static readonly DES Cipher = new(Convert.FromHexString(BuildSetting.Get("RecordVector")));

    public string className = "";
    public string json = "";

    public static JsonSerializedScriptableObject Serialize(RecordAsset record) =>
        new() { className = TypeNames.NameOf(record.GetType()), json = Cipher.DesEncrypt(RecordJson.Write(record, referenceTo: static thing => (thing as EngineObject)?.Name ?? ""), Key) };

    /// <summary>Recreates a content record. Throws <see cref="BadDataException"/> if the class is unknown, or the data is damaged.</summary>
    public static RecordAsset Deserialize(JsonSerializedScriptableObject stored)
    {
        RecordAsset record = TypeNames.Create<RecordAsset>(stored.className) ?? throw new BadDataException($"there is no kind of record '{stored.className}'");
        RecordJson.Fill(record, Cipher.DesDecrypt(stored.json, Key), new NoReferences());
        return record;
    }

    private sealed class NoReferences : IReferenceResolver
    {
        public object? Find(string reference, Type kind) => null;
    }
}
