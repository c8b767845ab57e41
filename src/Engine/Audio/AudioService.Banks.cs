namespace Vantrel.Engine;

// Loaded sound banks, and the buses and global parameters by which the game changes many sounds at once.
public sealed partial class AudioService
{
    /// <summary>
    /// Limit on the memory of all recordings: half of the machine's. A silence of 15 minutes has 10 KB in a package, and takes 170 MB.
    /// </summary>
    private static readonly long MaxSampleBytes = GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / 2;

    private readonly Dictionary<string, LoadedEvent> _events = [];
    private readonly Dictionary<string, LoadedBank> _banks = [];
    private readonly Dictionary<string, SoundBus> _buses = new() { [Master] = new SoundBus() };
    private readonly Dictionary<string, float> _commonValues = [];
    private long _sampleBytes;

    /// <summary>Memory of the decoded recordings, now and at its peak.</summary>
    public long SampleBytes => Interlocked.Read(ref _sampleBytes);
    public long PeakSampleBytes { get; private set; }

    /// <summary>Loads the events of a bank, so that they can be played. The recordings are decoded in the background.</summary>
    /// <param name="name">Name by which the bank can be removed.</param>
    /// <param name="bank">The bank to load.</param>
    public async Task LoadBankAsync(string name, SoundBank bank)
    {
        LoadedBank loaded = await Work.Run(() => LoadedBank.From(name, bank, this), $"unpacking the sounds of {name}");
        RemoveBank(name);
        _banks.Add(name, loaded);
        PeakSampleBytes = Math.Max(PeakSampleBytes, SampleBytes);
        foreach (LoadedEvent sound in loaded.Events)
        {
            if (!_events.TryAdd(sound.Sound.Guid, sound))
                EngineLog.Error($"The sound '{sound.Sound.Name}' of the bank '{name}' is in another bank already, and that one is used.");
            if (!_buses.TryGetValue(sound.Sound.Bus, out SoundBus? bus))
                EngineLog.Error($"The sound '{sound.Sound.Name}' belongs to '{sound.Sound.Bus}'. There are only {string.Join(", ", _buses.Keys)}.");
            sound.Bus = bus ?? _buses[Master];
            for (int i = 0; i < sound.Parameters.Length; i++)
                sound.CommonValues[i] = _commonValues.GetValueOrDefault(sound.Parameters[i]);
        }
    }

    /// <summary>Decodes a recording of a bank, on any thread, and counts its memory until the bank is removed.</summary>
    internal SoundSample Decode(FileAsset file, bool loops, bool toMono)
    {
        if (SampleBytes > MaxSampleBytes)
            throw new BadDataException("all sounds together take too much memory");

        SoundSample sample = SoundFiles.Read(file.Content, loops, toMono);
        Interlocked.Add(ref _sampleBytes, sample.Bytes);
        return sample;
    }

    /// <summary>Unloads a bank. Its sounds stop at once, even if an instance is still in use.</summary>
    public void RemoveBank(string name)
    {
        if (!_banks.Remove(name, out LoadedBank? bank))
            return;

        Interlocked.Add(ref _sampleBytes, -bank.SampleBytes);
        foreach (LoadedEvent sound in bank.Events)
        {
            if (_events.GetValueOrDefault(sound.Sound.Guid) == sound)
                _events.Remove(sound.Sound.Guid);
        }

        // Another bank may have a sound with the same GUID, which the removed bank has hidden until now.
        foreach (LoadedEvent sound in _banks.Values.SelectMany(static other => other.Events))
            _events.TryAdd(sound.Sound.Guid, sound);

        foreach (PlayingSound sound in _sounds)
        {
            if (Array.IndexOf(bank.Events, sound.Event) < 0)
                continue;

            sound.Stop(atOnce: true);
            sound.Release();
        }
    }

    /// <summary>Adds a bus, a group of sounds whose volume can be set.</summary>
    /// <param name="path">Name of the bus, as in "vca:/Engines".</param>
    /// <param name="restsWithTime">
    /// Pauses the sounds of the bus while game time stands still, except those that were started in the pause and released, such as
    /// feedback of the interface.
    /// </param>
    public void AddBus(string path, bool restsWithTime = false) => _buses.TryAdd(path, new SoundBus { RestsWithTime = restsWithTime });

    /// <returns>False if there is no such bus.</returns>
    public bool SetBusVolume(string path, float volume)
    {
        if (!_buses.TryGetValue(path, out SoundBus? bus))
            return false;

        bus.Volume = volume;
        return true;
    }

    /// <summary>Sets a parameter globally, for all sounds without a value of their own.</summary>
    public void SetParameter(string name, float value)
    {
        _commonValues[name] = value;
        foreach (LoadedEvent sound in _events.Values)
        {
            int index = Array.IndexOf(sound.Parameters, name);
            if (index >= 0)
                sound.CommonValues[index] = value;
        }
    }
}
