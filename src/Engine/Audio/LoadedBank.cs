namespace Vantrel.Engine;

/// <summary>A sound bank with decoded recordings.</summary>
internal sealed class LoadedBank
{
    private LoadedBank(LoadedEvent[] events, long sampleBytes) => (Events, SampleBytes) = (events, sampleBytes);

    public LoadedEvent[] Events { get; }
    public long SampleBytes { get; }

    /// <summary>Decodes all recordings. One that cannot be read is logged and left out. To be called in the background.</summary>
    public static LoadedBank From(string name, SoundBank bank, AudioService audio)
    {
        var known = new Dictionary<(FileAsset, bool Loops, bool ToMono), SoundSample?>();
        LoadedEvent[] events = [.. bank.Events.Select(sound => new LoadedEvent(sound, (file, loops) =>
        {
            // Decode no recording twice in the same way: several events may use it.
            bool toMono = sound.FarDistance > 0;
            if (!known.TryGetValue((file, loops, toMono), out SoundSample? sample))
                known.Add((file, loops, toMono), sample = Read(name, audio, file, loops, toMono));
            return sample;
        }))];
        return new LoadedBank(events, known.Values.Sum(static sample => sample?.Bytes ?? 0));
    }

    private static SoundSample? Read(string bank, AudioService audio, FileAsset file, bool loops, bool toMono)
    {
        try
        {
            return audio.Decode(file, loops, toMono);
        }
        catch (BadDataException e)
        {
            EngineLog.Error($"The sound '{file.Name}' of the bank '{bank}' cannot be played: {e.Message}", e);
            return null;
        }
    }
}

/// <summary>An event with its decoded recordings.</summary>
internal sealed class LoadedEvent
{
    public LoadedEvent(SoundEvent sound, Func<FileAsset, bool, SoundSample?> read)
    {
        Sound = sound;
        Loops = sound.Layers.Exists(static layer => layer.Loops);
        Parameters = [.. sound.Layers.SelectMany(static layer => layer.Curves.Select(static curve => curve.Parameter).Append(layer.Choice))
            .Where(static name => name != "").Distinct()];
        Ranges = [.. Parameters.Select(name =>
            RangeOf([.. sound.Layers.SelectMany(static layer => layer.Curves).Where(curve => curve.Parameter == name).SelectMany(static curve => curve.Points)]))];
        CommonValues = new float[Parameters.Length];
        Layers = [.. sound.Layers.Select(layer => new LoadedLayer(
            layer,
            [.. layer.Samples.Select(file => read(file, layer.Loops)).OfType<SoundSample>()],
            [.. layer.Curves.Select(curve => Array.IndexOf(Parameters, curve.Parameter))],
            Array.IndexOf(Parameters, layer.Choice)))];
    }

    public SoundEvent Sound { get; }
    public LoadedLayer[] Layers { get; }

    /// <summary>Whether one of the event's layers loops.</summary>
    public bool Loops { get; }

    /// <summary>Parameters that the event's curves and choices use.</summary>
    public string[] Parameters { get; }

    /// <summary>For each parameter the range in which it has an effect.</summary>
    public (float Low, float High)[] Ranges { get; }

    /// <summary>Global values of the parameters, for sounds without values of their own.</summary>
    public float[] CommonValues { get; }

    /// <summary>The event's bus.</summary>
    public SoundBus Bus { get; set; } = null!;

    /// <summary>Counts the event's audible instances while the audible sounds are chosen.</summary>
    public int Heard { get; set; }

    private static (float Low, float High) RangeOf(Vector2[] points) =>
        points.Length == 0 ? (float.NegativeInfinity, float.PositiveInfinity) : (points.Min(static point => point.X), points.Max(static point => point.X));
}

/// <summary>A layer with its decoded recordings.</summary>
internal sealed class LoadedLayer(SoundLayer layer, SoundSample[] samples, int[] parameters, int choice)
{
    private int _last = -1;

    public SoundLayer Layer => layer;

    public bool IsChosenBy(PlayingSound sound) => choice < 0 || MathF.Round(sound.ValueOf(choice)) == layer.ChoiceValue;

    /// <summary>Product of the layer's curves for the sound's parameters.</summary>
    public float Factor(SoundTarget target, PlayingSound sound)
    {
        float factor = 1;
        for (int i = 0; i < parameters.Length; i++)
        {
            SoundCurve curve = layer.Curves[i];
            if (curve.Target == target && parameters[i] >= 0)
                factor *= curve.At(sound.ValueOf(parameters[i]));
        }

        return factor;
    }

    /// <summary>Picks one of the recordings at random. If there are several, never the same twice in a row.</summary>
    public SoundSample? Pick(Rand random)
    {
        if (samples.Length == 0)
            return null;

        _last = samples.Length == 1 || _last < 0 ? random.Range(0, samples.Length) : (_last + random.Range(1, samples.Length)) % samples.Length;
        return samples[_last];
    }
}

/// <summary>Sounds whose volume is set together.</summary>
internal sealed class SoundBus
{
    public float Volume { get; set; } = 1;

    /// <summary>
    /// Whether the sounds are paused while game time stands still, except those that were started in the pause and released, such as
    /// feedback of the interface.
    /// </summary>
    public bool RestsWithTime { get; init; }
}
