namespace Vantrel.Core.Data;

/// <summary>Clipboard format of the vehicle workshop.</summary>
public sealed class CopyJsonContainer
{
    public string typeName = "";
    public string values = "";
}
