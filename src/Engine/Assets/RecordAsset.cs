namespace Vantrel.Engine;

/// <summary>
/// A content record that is an asset of its own: a bundle holds it as a file that names its class, and other records and
/// components refer to it. Records that are only part of another one are plain classes.
/// </summary>
public abstract class RecordAsset : EngineObject;

public static class RecordAssets
{
    /// <summary>
    /// Copies a record so that it can be changed alone. Lists and plain records are copied; assets, other records among them, are shared.
    /// </summary>
    public static T Copy<T>(this T record) where T : RecordAsset
    {
        var copy = (T)Activator.CreateInstance(record.GetType())!;
        copy.Name = record.Name;
        StoredFields.Of(record.GetType()).Copy(record, copy);
        return copy;
    }
}
