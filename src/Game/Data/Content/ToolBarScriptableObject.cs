namespace Vantrel.Core;

/// <summary>A content record on which its author may leave a note.</summary>
public abstract class ToolBarScriptableObject : RecordAsset
{
    public string comment = "";
}
