namespace Vantrel.Engine;

/// <summary>Sound events with their recordings.</summary>
[StoredName("SoundBank")]
public sealed class SoundBank : RecordAsset
{
    public List<SoundEvent> Events = [];
}

/// <summary>A sound event, such as a shot or a running engine. It consists of layers.</summary>
public sealed class SoundEvent
{
    /// <summary>ID by which content refers to the event.</summary>
    public string Guid = "";

    /// <summary>Readable name.</summary>
    public string Name = "";

    /// <summary>The bus whose volume the player sets, as in "vca:/Engines".</summary>
    public string Bus = "vca:/Master";

    /// <summary>From 0 to 100. When too many sounds play at once, those with the lowest priority fall silent first.</summary>
    public int Priority = 50;

    /// <summary>Up to this distance the event is about as loud as recorded, in metres.</summary>
    public float NearDistance = 5;

    /// <summary>
    /// From this distance on the event is inaudible, in metres. 0 for sounds without a position, such as those of the interface.
    /// </summary>
    public float FarDistance = 300;

    /// <summary>Greatest number of audible instances at once.</summary>
    public int Limit = 8;

    /// <summary>Random change of pitch at each start, as a fraction up or down, so that no two shots sound the same.</summary>
    public float PitchSpread;

    /// <summary>Seconds in which the curves follow a change of parameters. 0 for at once.</summary>
    public float Inertia;

    public List<SoundLayer> Layers = [];
}

/// <summary>A layer of an event, with recordings of its own.</summary>
public sealed class SoundLayer
{
    /// <summary>WAV files with 16 bits, or OGG. One of them is picked at random at each start.</summary>
    public List<FileAsset> Samples = [];
    public bool Loops;
    public float Volume = 1;

    /// <summary>Seconds after the event's start.</summary>
    public float Delay;

    /// <summary>Effects of the event's parameters. Several curves for one target are multiplied.</summary>
    public List<SoundCurve> Curves = [];

    /// <summary>If set, the layer plays only if this parameter is <see cref="ChoiceValue"/> when the event starts.</summary>
    public string Choice = "";

    public int ChoiceValue;
}

public enum SoundTarget { Volume, Pitch }

/// <summary>Changes a layer's volume or pitch by a parameter that the game sets: "rpm", "speed", "turn".</summary>
public sealed class SoundCurve
{
    public string Parameter = "";
    public SoundTarget Target;

    /// <summary>Parameter and factor, in rising order; linear in between, constant beyond the ends.</summary>
    public List<Vector2> Points = [];

    public float At(float parameter)
    {
        // A plain loop without delegates, because this runs for every engine at each refresh.
        int next = 0;
        while (next < Points.Count && Points[next].X < parameter)
            next++;
        if (next == 0 || next == Points.Count)
            return Points.Count == 0 ? 1 : Points[Math.Min(next, Points.Count - 1)].Y;

        Vector2 a = Points[next - 1], b = Points[next];
        return a.Y + (b.Y - a.Y) * (parameter - a.X) / (b.X - a.X);
    }
}
