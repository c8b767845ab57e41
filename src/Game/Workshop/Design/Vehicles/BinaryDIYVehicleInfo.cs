using Network.Lobby;
using Vantrel.Core.Delegate;

namespace Vantrel.Core.Data;

/// <summary>A design that a package has brought.</summary>
public sealed class BinaryDIYVehicleInfo : AbstractMetaDIYVehicleInfo
{
    [NotStored] public required FileInfo binaryFile;

    /// <summary>Null if the package has no picture of the design.</summary>
    [NotStored] public FileInfo? thumbnailFile;

    protected override DIYUserDefined? Read() =>
        NetworkDelegateUtil.ImportUserDefinedDelegate(Wire.Read<RoomUserDefined>(File.ReadAllBytes(binaryFile.FullName)));
}
