using System.IO.Compression;
using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

/// <summary>Records a battle by the messages that its room broadcasts. The file is deleted with the battle unless a report needs it.</summary>
internal sealed class BattleRecorder : IDisposable
{
    /// <summary>Bytes between two checks of the disk.</summary>
    private const long DiskCheckInterval = 1 << 20;

    private readonly FileStream _file;
    private readonly BinaryWriter _packed;
    private readonly long _maxBytes, _maxPerSubnet;
    private readonly KeyedCounter<ulong> _subnets;
    private readonly Func<bool> _hasRoom;
    private long _nextLook, _counted;
    private bool _isKept, _isClosed, _isBroken;

    /// <param name="maxBytes">Limit of this recording.</param>
    /// <param name="subnets">Counts the bytes of all running recordings by subnet.</param>
    /// <param name="maxPerSubnet">Limit of all running recordings of one subnet.</param>
    /// <param name="hasRoom">Whether the disk has room for recordings.</param>
    public BattleRecorder(string path, long maxBytes, KeyedCounter<ulong> subnets, long maxPerSubnet, Func<bool> hasRoom)
    {
        (_subnets, _maxPerSubnet) = (subnets, maxPerSubnet);
        _hasRoom = hasRoom;
        _file = new FileStream(path, FileMode.CreateNew, FileAccess.Write, FileShare.Read | FileShare.Delete, bufferSize: 1 << 16);
        _packed = new BinaryWriter(new DeflateStream(_file, CompressionLevel.Fastest));
        _maxBytes = maxBytes;
    }

    public string FileName => Path.GetFileName(_file.Name);

    /// <summary>Subnet of the first player, see <see cref="ClientSubnet"/>.</summary>
    public ulong? Subnet { get; set; }

    public static string NewName(uint room) => $"{room}-{Guid.NewGuid():N}.battle";

    /// <summary>The room in the name of a recording; 0 if the name contains none.</summary>
    public static uint RoomOf(string fileName) => uint.TryParse(fileName.Split('-')[0], out uint room) ? room : 0;

    public void Write(double time, PackedMessage message)
    {
        // Leave out messages that assign tasks to games: a reviewer's game only watches.
        if (_isClosed || _isBroken || _file.Position > _maxBytes || message.Message is RspBroadcastLogicHostPlayerId or RspBroadcastBotProxy)
            return;

        byte[] entry = Wire.Write(new ReplayRecordMessage { Body = message.Bytes.ToArray(), NetworkTime = time });
        try
        {
            if (_file.Position >= _nextLook)
            {
                _nextLook = _file.Position + DiskCheckInterval;
                _counted += DiskCheckInterval;
                _isBroken = _subnets.Add(Subnet ?? 0, DiskCheckInterval) > _maxPerSubnet || !_hasRoom();
            }

            _packed.Write7BitEncodedInt(entry.Length);
            _packed.Write(entry);
        }
        catch (IOException)
        {
            // A full disk costs the recording, not the battle.
            _isBroken = true;
        }
    }

    public void Keep() => _isKept = true;

    public void Dispose()
    {
        if (_isClosed)
            return;

        _isClosed = true;
        _subnets.Add(Subnet ?? 0, -_counted);
        try
        {
            // Delete the file before it is closed: virus scanners open files that were just closed, and all battles would wait for them.
            if (!_isKept)
                File.Delete(_file.Name);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // The file is deleted later, with the old recordings.
        }

        try
        {
            _packed.Dispose();
        }
        catch (IOException)
        {
            // Ignore the error: the part that was written can still be watched.
        }
    }

    /// <summary>Reads a recording, which may end before the battle did.</summary>
    public static IEnumerable<ReplayRecordMessage> Read(string path)
    {
        using var packed = new BinaryReader(new DeflateStream(File.OpenRead(path), CompressionMode.Decompress));
        while (TryRead(packed) is { } message)
            yield return message;
    }

    private static ReplayRecordMessage? TryRead(BinaryReader packed)
    {
        try
        {
            int length = packed.Read7BitEncodedInt();
            return length is <= 0 or > LinkPeer.MaxReliableLength * 2 ? null : Wire.Read<ReplayRecordMessage>(packed.ReadBytes(length));
        }
        catch (Exception e) when (e is IOException or InvalidDataException or FormatException or BadDataException)
        {
            return null;
        }
    }
}
