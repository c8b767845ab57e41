using Network.Replay;

namespace Vantrel.Core.Replay;

/// <summary>
/// A replay file: a chunked container with a header, chunks of records in chronological order, an index of the chunks, and a
/// footer with the offset of the index. Each message has a length prefix.
/// </summary>
public static class ReplayFileFormat
{
    public const int FormatVersion = 13;
    public const string Extension = ".threc";

    /// <summary>"THRP".</summary>
    public const uint FooterMagic = 0x50524854;

    /// <summary>The offset of the index, and the magic number.</summary>
    public const int FooterSize = sizeof(long) + sizeof(uint);

    /// <summary>
    /// Whether a record is the pose of a vehicle. These are the bulk of a replay, so playback keeps only those in memory that it
    /// needs.
    /// </summary>
    public static bool IsVehiclePose(ReplayEnvelope envelope) => (ReplayMsgType)envelope.MsgType is ReplayMsgType.ReplayMsgTypeTankPose or ReplayMsgType.ReplayMsgTypeFlightPose;

    /// <summary>The record in an envelope. Throws <see cref="BadDataException"/> for a missing envelope or a damaged record.</summary>
    public static T DecodeBody<T>(ReplayEnvelope? envelope) where T : WireRecord, new()
    {
        if (envelope is null)
            throw new BadDataException("Replay envelope is null");

        try
        {
            return Wire.Read<T>(envelope.Body);
        }
        catch (BadDataException e)
        {
            throw new BadDataException($"Replay message {envelope.MsgType} has an invalid body", e);
        }
    }
}
