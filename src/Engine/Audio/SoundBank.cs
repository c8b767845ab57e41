namespace Vantrel.Engine;

/// <summary>The sounds of one area of the game: what can be heard, and from which recordings it is made.</summary>
[StoredName("SoundBank")]
public sealed class SoundBank : RecordAsset
{
    public List<SoundEvent> Events = [];
}

/// <summary>Something that happens and can be heard: a shot, a running engine. All its layers play together.</summary>
public sealed class SoundEvent
{
    /// <summary>How content refers to it; never changes.</summary>
    public string Guid = "";

    /// <summary>For people.</summary>
    public string Name = "";

    /// <summary>The group whose volume the player sets, as in "vca:/Engines".</summary>
    public string Bus = "vca:/Master";

    /// <summary>From 0 to 100. When too much goes on at once, the lowest falls silent first.</summary>
    public int Priority = 50;

    /// <summary>Up to here it is as loud as recorded, in metres.</summary>
    public float NearDistance = 5;

    /// <summary>From here it is not heard any more. 0 for sounds without a place, such as those of the interface.</summary>
    public float FarDistance = 300;

    /// <summary>So many of them may be heard at once.</summary>
    public int Limit = 8;

    /// <summary>Each time it starts it is up to this share higher or lower, so that no two shots are the same.</summary>
    public float PitchSpread;

    /// <summary>Seconds in which it follows its parameters. 0 for at once.</summary>
    public float Inertia;

    public List<SoundLayer> Layers = [];
}

/// <summary>One voice of an event.</summary>
public sealed class SoundLayer
{
    /// <summary>WAV files with 16 bits, or OGG. Each time one of them is picked at random.</summary>
    public List<FileAsset> Samples = [];
    public bool Loops;
    public float Volume = 1;

    /// <summary>Seconds after the event's start.</summary>
    public float Delay;

    /// <summary>What the event's parameters do to it. Several curves for one target are multiplied.</summary>
    public List<SoundCurve> Curves = [];

    /// <summary>If it names a parameter, the layer plays only where that is <see cref="ChoiceValue"/> when the sound starts.</summary>
    public string Choice = "";

    public int ChoiceValue;
}

public enum SoundTarget { Volume, Pitch }

/// <summary>Makes a layer louder or higher by a parameter that the game sets: "rpm", "speed", "turn".</summary>
public sealed class SoundCurve
{
    public string Parameter = "";
    public SoundTarget Target;

    /// <summary>Parameter and factor, in rising order; straight lines between them, level beyond the ends.</summary>
    public List<Vector2> Points = [];

    public float At(float parameter)
    {
        // Asked for every running engine in every frame, so without delegates.
        int next = 0;
        while (next < Points.Count && Points[next].X < parameter)
            next++;
        if (next == 0 || next == Points.Count)
            return Points.Count == 0 ? 1 : Points[Math.Min(next, Points.Count - 1)].Y;

        Vector2 a = Points[next - 1], b = Points[next];
        return a.Y + (b.Y - a.Y) * (parameter - a.X) / (b.X - a.X);
    }
}
