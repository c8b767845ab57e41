using System.IO.Hashing;

namespace Vantrel.Core;

/// <summary>
/// One record of the player on disk, with atomic replacement: the packed record is written to a new file and swapped in, and the old file
/// stays as a backup. Unreadable files are kept under another name.
/// </summary>
public sealed class PlayerFile<T> where T : class, new()
{
    /// <summary>Limit for a record in bytes, before it is packed. The packed file is then below the limit of <see cref="SafeFile"/>.</summary>
    private const int MaxBytes = 64 << 20;

    private readonly SaveLock _saveLock = SceneHost.Current.Service<SaveLock>();
    private readonly string _path;
    private readonly Lock _gate = new();
    private byte[] _lastContent;

    /// <summary>
    /// Hashes of the file as this game has read it, and of every state that it has tried to write: a drive may fail after a write, and
    /// return with an older state.
    /// </summary>
    private readonly HashSet<ulong> _ownHashes = [];
    private int _lastSequence;
    private int _writtenSequence;

    /// <summary>
    /// Reads the file, or its backup. Without either, the record has its defaults. If another program locks the file, nothing is saved until
    /// the game ends.
    /// </summary>
    /// <param name="setDefaults">
    /// Sets the defaults of a new record that depend on this machine. If the record later still has them, nothing is saved.
    /// </param>
    public PlayerFile(string path, Action<T>? setDefaults = null)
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

        // Forget the hash of a damaged file, so that no save replaces it: if another program locks the file, it could not be set aside.
        if (IsNew)
        {
            _ownHashes.Clear();
            setDefaults?.Invoke(Record);
        }

        // If the main file is missing and the record came from the backup, the next save must write it even if it has not changed.
        _lastContent = isKnown && !File.Exists(path) ? [] : RecordJson.WriteBytes(Record);
    }

    public T Record { get; }

    /// <summary>Whether no file could be read, so that the record has its defaults.</summary>
    public bool IsNew { get; }

    /// <summary>Reads the files that were once unreadable and set aside, as far as they can be read now.</summary>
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

    /// <summary>Writes the current record in the background. Does nothing if it has not changed.</summary>
    public async Task Save()
    {
        byte[] json = RecordJson.WriteBytes(Record);
        int sequence = ++_lastSequence;
        if (!await Work.Run(() => Write(json, sequence)))
            _saveLock.ShowSaveFailure();
    }

    /// <summary>Writes the current record synchronously, if it has changed. Returns false if writing has failed.</summary>
    public bool SaveNow() => Write(RecordJson.WriteBytes(Record), ++_lastSequence);

    /// <summary>Unpacks and reads a record, which may be as large as <see cref="Write"/> allows.</summary>
    private static T Read(byte[] packed) => RecordJson.ReadOwn<T>(ProfileFormat.Unpack(packed));

    /// <returns>False if writing has failed.</returns>
    private bool Write(byte[] json, int sequence)
    {
        lock (_gate)
        {
            // A newer state may have been written first.
            if (!_saveLock.CanWrite || sequence < _writtenSequence || json.AsSpan().SequenceEqual(_lastContent))
                return true;

            if (json.Length > MaxBytes)
            {
                GameLog.Error(LogModule.System, $"Failed to save data: {_path} would have {json.Length >> 20} MB, too much to be read again");
                return false;
            }

            try
            {
                // Do not overwrite an unknown file, such as one that another game has saved or that the player has copied here.
                if (File.Exists(_path) && !_ownHashes.Contains(XxHash3.HashToUInt64(RetryingFile.ReadAllBytes(_path))))
                {
                    _saveLock.HasForeignChanges = true;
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
