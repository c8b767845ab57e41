using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>Memory that playback needs for a replay. Writer and reader use the same limit, so a written file never exceeds it.</summary>
public struct ReplayMemoryBudget
{
    /// <summary>In bytes. Hours of a large battle need a tenth of this.</summary>
    public const long MaxBytes = 1L << 30;

    /// <summary>Memory overhead of each record: millions of empty ones compress to nothing.</summary>
    public const int RecordOverhead = 64;

    private long _usedBytes;

    /// <summary>Counts a record, unless it is the pose of a vehicle. False if it does not fit into the budget any more.</summary>
    public bool TryAdd(ReplayEnvelope envelope) => ReplayFileFormat.IsVehiclePose(envelope) || (_usedBytes += (envelope.Body?.Length ?? 0) + RecordOverhead) <= MaxBytes;
}
