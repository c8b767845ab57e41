using System.IO.Hashing;

namespace Vantrel.Core;

/// <summary>
/// One record of the player on disk. It is packed, written beside the old file and swapped in; the old file stays as a spare
/// copy. What cannot be read is kept under another name.
/// </summary>
public sealed class PlayerFile<T> where T : class, new()
{
    /// <summary>Packed it is still less than what <see cref="SafeFile"/> reads.</summary>
    private const int MaxBytes = 64 << 20;

    private readonly SaveLock _saveLock = SceneHost.Current.Service<SaveLock>();
    private readonly string _path;
    private readonly Lock _gate = new();
    private byte[] _lastContent;

    /// <summary>
    /// Hashes of the file as this game has read it, and of all that it has tried to write: a drive may fail when the work is done, and come back
    /// with an older state.
    /// </summary>
    private readonly HashSet<ulong> _ownHashes = [];
    private int _lastSequence;
    private int _writtenSequence;

    /// <summary>Reads the file, or its spare copy. Without either the record has its defaults. While somebody holds the file, nothing is saved.</summary>
    public PlayerFile(string path)
    {
        _path = path;
        bool wasThere = SafeFile.Exists(path), isKnown = false;
        T? record = null;
        try
        {
            isKnown = SafeFile.TryRead(path, packed =>
            {
                _ownHashes.Add(XxHash3.HashToUInt64(packed));
                return Read(packed);
            }, out record);
            _saveLock.HasLostFiles |= wasThere && !isKnown;
        }
        catch (IOException e)
        {
            GameLog.Error(LogModule.System, $"Nothing is saved until the game ends: {e.Message}");
            _saveLock.UnavailableFile = path;
        }

        IsNew = record is null;
        Record = record ?? new T();

        // A damaged file that another program locks cannot be set aside. Without its hash, no save replaces it.
        if (IsNew)
            _ownHashes.Clear();

        // A record from the spare copy has no file of its own until it is written again.
        _lastContent = isKnown && !File.Exists(path) ? [] : RecordJson.WriteBytes(Record);
    }

    public T Record { get; }

    /// <summary>There was nothing to read, and the record has its defaults.</summary>
    public bool IsNew { get; }

    /// <summary>What was put aside as unreadable, as far as it can be read now.</summary>
    public static IEnumerable<T> ReadSetAside(string path)
    {
        foreach (string kept in SafeFile.FindSetAside(path))
        {
            T? record = null;
            try
            {
                record = Read(RetryingFile.ReadAllBytes(kept));
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException or BadDataException)
            {
                GameLog.Info(LogModule.System, $"{kept} still cannot be read: {e.Message}");
            }

            if (record is not null)
                yield return record;
        }
    }

    /// <summary>Writes the record as it is now, in the background. If nothing has changed, nothing is written.</summary>
    public async Task Save()
    {
        byte[] json = RecordJson.WriteBytes(Record);
        int sequence = ++_lastSequence;
        if (!await Work.Run(() => Write(json, sequence)))
            _saveLock.ShowSaveFailure();
    }

    /// <summary>The same at once, for the last moment of the game.</summary>
    public void SaveNow() => Write(RecordJson.WriteBytes(Record), ++_lastSequence);

    /// <summary>Takes whatever <see cref="Write"/> lets pass.</summary>
    private static T Read(byte[] packed) => RecordJson.ReadOwn<T>(ProfileFormat.Unpack(packed));

    /// <returns>False if the disk has refused it. The next save tries again.</returns>
    private bool Write(byte[] json, int sequence)
    {
        lock (_gate)
        {
            // A newer state may have overtaken this one on its way here.
            if (!_saveLock.CanWrite || sequence < _writtenSequence || json.AsSpan().SequenceEqual(_lastContent))
                return true;

            if (json.Length > MaxBytes)
            {
                GameLog.Error(LogModule.System, $"Failed to save data: {_path} would have {json.Length >> 20} MB, too much to be read again");
                return false;
            }

            try
            {
                // What else lies there has come since: another game has saved, the drive was not connected yet, or the player has copied his old saves.
                if (File.Exists(_path) && !_ownHashes.Contains(XxHash3.HashToUInt64(RetryingFile.ReadAllBytes(_path))))
                {
                    _saveLock.UnavailableFile = _path;
                    GameLog.Error(LogModule.System, $"Nothing is saved until the game ends: somebody else has written {_path}");
                    return false;
                }

                byte[] packed = ProfileFormat.Pack(json);
                _ownHashes.Add(XxHash3.HashToUInt64(packed));
                SafeFile.Replace(_path, packed);
                _lastContent = json;
                _writtenSequence = sequence;
                return true;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                GameLog.Error(LogModule.System, "Failed to save data: " + e.Message);
                return false;
            }
        }
    }
}
