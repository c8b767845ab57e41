namespace Vantrel.Data;

/// <summary>Names something that comes with a configuration record.</summary>
public sealed class SerializedReferAsset
{
    /// <summary>Its path in the record's bundle; empty for nothing.</summary>
    public string fileName = "";
    public string guid = "";
}
