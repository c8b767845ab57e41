using System.Diagnostics.CodeAnalysis;

namespace Vantrel.Core;

/// <summary>
/// Knows which sound bank holds which event, and loads banks when they are needed. It also keeps the list of sounds for the garage.
/// </summary>
public sealed class SoundBankManager : IManager<SoundBankManager>
{
    /// <summary>Group and key under which the profile stores the garage sound that the player has chosen.</summary>
    public const string SOUND = "SOUND", BACKGROUND_SOUND = "BACKGROUND_SOUND";

    private const string BankEnding = ".bank", SupervisedGarageSound = "052e065a-c200-4482-9a55-c6386a747d4a";

    /// <summary>Maximum seconds for reading a bank's file, and for unpacking it.</summary>
    private const float BankLoadTimeout = 15;

    private readonly BankPersistentCache _bankCache = new(GamePaths.User, typeof(SoundBankManager).Module.ModuleVersionId.ToString());
    private readonly Dictionary<string, SoundBankConfig> _guidConfigMap = [];
    private readonly Dictionary<string, Task> _loadBankTask = [];
    private readonly List<SoundBankConfig> _loadedBankList = [];
    private readonly HashSet<string> _loadedEventPathList = [];
    private readonly List<BackgroundSoundData> _backgroundSoundList = [];

    /// <summary>All banks of all packages, in the order of their registration.</summary>
    public List<SoundBankConfig> soundBankConfigs { get; } = [];

    /// <summary>Registers a bank of a package, and loads it if it is always needed.</summary>
    public void AddExternalSoundBank(SoundBankConfig? config)
    {
        if (config is null)
        {
            ResourceLog.Error("[Sndx] AddExternalSoundBank: config is null");
            return;
        }

        config.isInternal = false;
        soundBankConfigs.Add(config);
        if (config.loadOnAwake)
            LoadBank(config).Forget($"Loading the sounds of {config.soundBankName}");
    }

    /// <summary>Unloads and removes a bank of a package. The next request for one of its events searches the other banks.</summary>
    public void RemoveExternalSoundBank(SoundBankConfig config)
    {
        soundBankConfigs.Remove(config);
        foreach (SoundEventRef sound in config.eventRefList)
            _guidConfigMap.Remove(sound.guid);
        if (_loadedBankList.Contains(config))
            Unload(config);
        _loadBankTask.Remove(config.soundBankName);
    }

    public void RemoveExternalBackgroundSound(BackgroundSoundData sound) => _backgroundSoundList.Remove(sound);

    public void AddExternalBackgroundSound(BackgroundSoundData sound)
    {
        _backgroundSoundList.Add(sound);
        _backgroundSoundList.Sort(static (a, b) => a.priority.CompareTo(b.priority));
    }

    /// <summary>Makes an event playable. This is immediate if its bank is loaded.</summary>
    /// <returns>False for an empty reference, and if the event cannot be played.</returns>
    public async Task<bool> AsyncTryLoadEvent(SoundEventRef eventRef)
    {
        if (eventRef.IsEmpty)
            return false;
        if (_loadedEventPathList.Contains(eventRef.guid))
            return true;
        if (!TryGetSoundBankConfig(eventRef, out SoundBankConfig? config))
            return false;

        await LoadBank(config);
        return _loadedEventPathList.Contains(eventRef.guid);
    }

    /// <summary>Calls back as soon as the event can be played, and never if it cannot.</summary>
    public void TryLoadEvent(SoundEventRef eventRef, Action onPlayable)
    {
        Try().Forget("Loading a sound");

        async Task Try()
        {
            if (await AsyncTryLoadEvent(eventRef))
                onPlayable();
        }
    }

    /// <summary>Finds the bank that holds an event. If several do, the first one counts.</summary>
    public bool TryGetSoundBankConfig(SoundEventRef eventRef, [NotNullWhen(true)] out SoundBankConfig? config)
    {
        if (_guidConfigMap.TryGetValue(eventRef.guid, out config))
            return true;

        config = soundBankConfigs.Find(bank => bank.eventRefList.Contains(eventRef));
        if (config is null)
        {
            ResourceLog.Error($"Failed to load event: {eventRef} because no bank contains current event. Try to rebuild the bank or check the game config.");
            return false;
        }

        _guidConfigMap.Add(eventRef.guid, config);
        return true;
    }

    /// <summary>Unloads all banks except the permanent ones.</summary>
    public async Task Clear()
    {
        await Task.WhenAll(_loadBankTask.Values);
        _loadBankTask.Clear();
        _loadedBankList.FindAll(static bank => !bank.loadOnAwake).ForEach(Unload);
    }

    /// <summary>All background music, the preferred pieces first.</summary>
    public List<BackgroundSoundData> GetBackgroundSoundList() => _backgroundSoundList;
    public List<BackgroundSoundData> GetGarageSoundList() => _backgroundSoundList.FindAll(static sound => sound.soundType == EBackgroundSoundType.Garage);

    /// <summary>Finds the garage sound: that of the supervised version, the player's choice, or else the first one. False if there is none.</summary>
    public bool TryGetGarageSound([NotNullWhen(true)] out BackgroundSoundData? sound)
    {
        List<BackgroundSoundData> sounds = GetGarageSoundList();
        string chosen = StorageAPI.GetStringValue(SOUND, BACKGROUND_SOUND, "");
        sound = sounds.Find(static one => GameDataManager.isSupervisedVersion && one.guid == SupervisedGarageSound) ?? sounds.Find(one => chosen.Length > 0 && one.guid == chosen) ?? sounds.FirstOrDefault();
        return sound is not null;
    }

    /// <summary>Loads a bank, or returns the task of an earlier load, even if that has failed.</summary>
    private Task LoadBank(SoundBankConfig config)
    {
        if (!_loadBankTask.TryGetValue(config.soundBankName, out Task? loading))
            _loadBankTask.Add(config.soundBankName, loading = Load(config));
        return loading;
    }

    private void Unload(SoundBankConfig config)
    {
        SceneHost.Current.Service<AudioService>().RemoveBank(config.soundBankName);
        _loadedBankList.Remove(config);
        _loadedEventPathList.Clear();
        _loadedEventPathList.UnionWith(_loadedBankList.SelectMany(static bank => bank.eventRefList, static (_, sound) => sound.guid));
        _loadBankTask.Remove(config.soundBankName);
        ResourceLog.Log($"[Sndx] Unload bank: {config.soundBankName}");
    }

    internal static Task<bool> EndsInTime(Task work) => work.CompletesWithinAsync(BankLoadTimeout);

    private static async Task<SoundBank?> ReadBundle(SoundBankConfig config)
    {
        SoundBank? bank = await SimpleResourceManager.Instance.LoadPersistentAssetAsync<SoundBank>(config.soundBankName.ToLowerInvariant() + BankEnding);
        if (bank is null)
            ResourceLog.Error($"[Sndx] Failed to load bank from bundle {config.soundBankName}");
        return bank;
    }

    /// <summary>Reads a bank from the folder of the game's own sounds.</summary>
    private static Task<SoundBank?> ReadInternal(SoundBankConfig config) =>
        ReadFile(config, Path.Combine(GamePaths.GameData, "BuiltInRes", "sounds", Path.GetFileName(config.soundBankName) + BankEnding));

    private static async Task<SoundBank?> ReadFile(SoundBankConfig config, string path)
    {
        try
        {
            Task<Bundle> reading = await SceneHost.Current.Service<SaveLock>().StartReadingAsync(path, () => new AssetReader().ReadAsync(path));
            if (await EndsInTime(reading))
                return (await reading).Main<SoundBank>() ?? throw new BadDataException("it holds no sounds");
            ResourceLog.Error($"[Sndx] Async bank load failed for {config.soundBankName}: state=Loading, result=OK, timedOut=True");
        }
        catch (Exception e) when (e is BadDataException or IOException or UnauthorizedAccessException)
        {
            ResourceLog.Error($"[Sndx] Failed to load bank from binary {config.soundBankName} due to {e.Message}");
        }

        return null;
    }

    private async Task<SoundBank?> ReadRawFile(SoundBankConfig config)
    {
        string name = config.guid + BankEnding;
        if (!BankPersistentCache.IsFileName(name) || !SimpleResourceManager.Instance.TryGetAssetPath(name, out string path))
        {
            ResourceLog.Error($"[Sndx] Bank binary missing for {config.soundBankName} ({name})");
            return null;
        }

        // On Android, files installed with the game cannot be opened directly.
        if ((OperatingSystem.IsAndroid() && path.StartsWith(GamePaths.GameData, StringComparison.Ordinal) ? await _bankCache.GetOrMaterializeAsync(config.guid, path) : path) is { } file)
            return await ReadFile(config, file);

        ResourceLog.Error($"[Sndx] Failed to cache bank from {path}");
        return null;
    }

    private async Task Load(SoundBankConfig config)
    {
        try
        {
            if (await (config.isInternal ? ReadInternal(config) : config.isRawBinaryFile ? ReadRawFile(config) : ReadBundle(config)) is not { } bank)
                return;

            Task unpacking = SceneHost.Current.Service<AudioService>().LoadBankAsync(config.soundBankName, bank);
            if (await EndsInTime(unpacking))
                await unpacking;
            else
                ResourceLog.Error($"[Sndx] The bank {config.soundBankName} is not ready after {BankLoadTimeout} s ({config.guid}) — proceeding without confirmation");

            // The bank's package may have been removed during the loading.
            if (!soundBankConfigs.Contains(config))
                return;

            _loadedEventPathList.UnionWith(config.eventRefList.Select(static sound => sound.guid));
            _loadedBankList.Add(config);
            ResourceLog.Log($"[Sndx] LoadBank : {config.soundBankName} finished");
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            ResourceLog.Error($"[Sndx] LoadBank pipeline failed for {config.soundBankName} ({config.guid}): {e}");
        }
    }
}
