namespace Vantrel.Engine;

/// <summary>A block of 10 ms: the stereo signal, and the send to the reverb.</summary>
internal sealed class MixBlock
{
    public float[] Left { get; } = new float[Mixer.BlockLength];
    public float[] Right { get; } = new float[Mixer.BlockLength];
    public float[] ReverbSend { get; } = new float[Mixer.BlockLength];

    public void Clear()
    {
        Array.Clear(Left);
        Array.Clear(Right);
        Array.Clear(ReverbSend);
    }
}
