namespace Vantrel.Core.Data;

/// <summary>Something copied in the vehicle workshop, as it lies in the clipboard.</summary>
public sealed class CopyJsonContainer
{
    public string typeName = "";
    public string values = "";
}
