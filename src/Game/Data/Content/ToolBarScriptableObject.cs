namespace Vantrel.Core;

/// <summary>A content record with a comment of its author.</summary>
public abstract class ToolBarScriptableObject : RecordAsset
{
    [CustomAttributes.LocalizedLabel("Comment")] public string comment = "";
}
