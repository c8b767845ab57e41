namespace Vantrel.Engine;

/// <summary>How a voice should sound. The scene writes it once a frame, and the mixer gets there without a click.</summary>
internal struct VoiceParameters
{
    /// <summary>Loudness at each ear, and in what the surroundings echo.</summary>
    public float Left, Right, ReverbSend;

    /// <summary>Samples by which each ear hears it later; at most <see cref="Voice.MaxDelaySamples"/>.</summary>
    public int LeftDelay, RightDelay;

    /// <summary>1 is as recorded.</summary>
    public float Pitch;

    /// <summary>How much of the highs arrives: 1 all of them, near 0 only a rumble.</summary>
    public float Brightness;

    public bool IsPaused;

    /// <summary>Above 0 it fades away, by this share of its loudness with every block.</summary>
    public float Fading;

    public readonly bool IsSilent => Left == 0 && Right == 0 && ReverbSend == 0;

    /// <summary>The same, louder or softer.</summary>
    public readonly VoiceParameters At(float loudness) => this with { Left = Left * loudness, Right = Right * loudness, ReverbSend = ReverbSend * loudness };
}
