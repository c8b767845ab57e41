namespace Vantrel.Core;

/// <summary>A content record on which its author may leave a note.</summary>
public abstract class ToolBarScriptableObject : RecordAsset
{
    [CustomAttributes.LocalizedLabel("Comment")] public string comment = "";
}
