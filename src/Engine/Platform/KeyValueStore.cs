using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>
/// Stores small values between runs: a flag, a last login, the position of a panel. Unless the log reports an error, a change is on disk
/// when the call returns.
/// </summary>
public sealed class KeyValueStore
{
    private static readonly Lazy<KeyValueStore> OfThePlayer = new(() => new KeyValueStore(Path.Combine(GamePaths.User, "values.json")));

    private readonly Lock _gate = new();
    private readonly string _path;
    private readonly Dictionary<string, JsonElement> _values = [];

    /// <summary>
    /// Groups of keys with changes that are not on disk yet, and those that <see cref="DeleteAllBut"/> has found; see <see cref="GroupOf"/>.
    /// For all others the file may be newer: another game may be running, or the drive may have been mounted late.
    /// </summary>
    private readonly HashSet<string> _changed = [];

    public KeyValueStore(string path)
    {
        _path = path;
        try
        {
            if (SafeFile.TryRead(path, Parse, out Dictionary<string, JsonElement>? values))
                _values = values;
        }
        catch (IOException e)
        {
            UnavailableFile = path;
            EngineLog.Error($"Small values last only until the game ends: {e.Message}");
        }
    }

    /// <summary>The store in the user folder.</summary>
    public static KeyValueStore Shared => OfThePlayer.Value;

    /// <summary>Path of the file if it exists but could not be opened. It may be intact, so it is not overwritten.</summary>
    public string? UnavailableFile { get; }

    public bool Has(string key)
    {
        lock (_gate)
            return _values.ContainsKey(key);
    }

    /// <summary>The stored text, or <paramref name="missing"/> if there is none under this key.</summary>
    public string GetString(string key, string missing = "") =>
        Find(key) is { ValueKind: JsonValueKind.String } value ? value.GetString()! : missing;

    public int GetInt(string key, int missing = 0) =>
        Find(key) is { ValueKind: JsonValueKind.Number } value && value.TryGetInt32(out int number) ? number : missing;

    public void Set(string key, string value) => Put(key, JsonSerializer.SerializeToElement(value));
    public void Set(string key, int value) => Put(key, JsonSerializer.SerializeToElement(value));

    public void Delete(string key)
    {
        lock (_gate)
        {
            if (_values.Remove(key))
                Save(key);
        }
    }

    /// <summary>
    /// Deletes all other values for good: none can be read from any file afterwards. Throws <see cref="IOException"/> or
    /// <see cref="UnauthorizedAccessException"/> if a file cannot be deleted.
    /// </summary>
    /// <param name="kept">The keys of the values to keep, if they exist.</param>
    public void DeleteAllBut(params string[] kept)
    {
        lock (_gate)
        {
            _changed.UnionWith(_values.Keys.Select(GroupOf));
            foreach (string key in _values.Keys.Except(kept).ToArray())
                _values.Remove(key);

            // Delete first: replacing the file would leave the old one as a spare copy, and may fail on a full disk.
            SafeFile.Delete(_path);
            Save(null);
        }
    }

    /// <summary>Keys with the same word before their first dot belong together, such as the tokens of an account and its server.</summary>
    private static string GroupOf(string key) => key.Split('.')[0];

    private static Dictionary<string, JsonElement> Parse(byte[] text) =>
        JsonSerializer.Deserialize<Dictionary<string, JsonElement>>(text) ?? throw new BadDataException("it holds no values");

    private JsonElement? Find(string key)
    {
        lock (_gate)
            return _values.TryGetValue(key, out JsonElement value) ? value : null;
    }

    private void Put(string key, JsonElement value)
    {
        lock (_gate)
        {
            _values[key] = value;
            Save(key);
        }
    }

    /// <param name="key">The changed key; null if no other values may stay.</param>
    private void Save(string? key)
    {
        if (key is not null)
            _changed.Add(GroupOf(key));
        if (UnavailableFile is not null)
            return;

        try
        {
            Dictionary<string, JsonElement> values = _values;
            if (key is not null && SafeFile.TryRead(_path, Parse, out Dictionary<string, JsonElement>? stored))
                values = stored.Where(pair => !_changed.Contains(GroupOf(pair.Key))).Concat(_values.Where(pair => _changed.Contains(GroupOf(pair.Key)))).ToDictionary();
            SafeFile.Replace(_path, JsonSerializer.SerializeToUtf8Bytes(values), isPrivate: true);

            // Another game may change or delete these values from now on. A later change of others must not write them back.
            if (key is not null)
                _changed.Remove(GroupOf(key));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            EngineLog.Error($"{_path} cannot be written, so these values last only until the game ends: {e.Message}", e);
        }
    }
}
