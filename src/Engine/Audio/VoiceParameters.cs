namespace Vantrel.Engine;

/// <summary>Parameters of a voice. The scene sets them about every 30 ms, and the mixer interpolates, so that nothing clicks.</summary>
internal struct VoiceParameters
{
    /// <summary>Gain for each ear, and for the reverb.</summary>
    public float Left, Right, ReverbSend;

    /// <summary>Delay of each ear in samples; at most <see cref="Voice.MaxDelaySamples"/>.</summary>
    public int LeftDelay, RightDelay;

    /// <summary>Factor on the pitch: 1 is as recorded.</summary>
    public float Pitch;

    /// <summary>Coefficient of the low-pass filter: 1 passes all highs, near 0 only a rumble.</summary>
    public float Brightness;

    public bool IsPaused;

    /// <summary>Above 0 the voice fades out, by this fraction of its loudness with every block.</summary>
    public float Fading;

    public readonly bool IsSilent => Left == 0 && Right == 0 && ReverbSend == 0;

    /// <summary>Returns a copy of the parameters with all gains multiplied.</summary>
    public readonly VoiceParameters At(float loudness) => this with { Left = Left * loudness, Right = Right * loudness, ReverbSend = ReverbSend * loudness };
}
