using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

// Designs of maps and vehicles built by players. They are part of the file: a viewer may not have them, or have changed them since.
public sealed partial class ReplayRecordManager
{
    /// <summary>Numbers of recorded designs. Parts belong to the key, since a vehicle that grows between waves keeps its design object.</summary>
    private readonly Dictionary<(DIYUserDefined Design, string Parts), int> _designNumbers = [];

    /// <summary>The number of a vehicle's design in the file; 0 if it has none.</summary>
    internal int RecordDesign(BaseInitSystem vehicle)
    {
        if (vehicle is not VehicleInitSystem { Design: { } design })
            return 0;

        (DIYUserDefined, string) key = (design, string.Concat(design.rules.Select(static rule => rule.itemGuid)));
        if (!_designNumbers.TryGetValue(key, out int number))
        {
            _designNumbers.Add(key, number = _designNumbers.Count + 1);
            PublishDesign(ReplayMsgType.ReplayMsgTypeVehicleDesign, design, static design => design.ToLobby(""));
        }

        return number;
    }

    private void RecordMap()
    {
        if (MapDataManager.Instance.currentMap is DIYMapData map)
            PublishDesign(ReplayMsgType.ReplayMsgTypeMapDesign, map.userDefined, LobbyExtension.ToLobby);
    }

    /// <summary>Records a design. Its pictures and heights are packed on the thread that writes the file.</summary>
    private void PublishDesign<TDesign, TRecord>(ReplayMsgType type, TDesign design, Func<TDesign, TRecord> pack) where TDesign : class where TRecord : WireRecord =>
        _session?.Enqueue(new RecordSession.Entry(ClockMs, type, design, (writer, timeMs, _, _) => writer.WriteMessage(timeMs, type, pack(design)), Free: null));
}
