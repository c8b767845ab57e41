namespace Vantrel.Engine;

/// <summary>Ten milliseconds of what both ears hear, and of what goes on to ring in the surroundings.</summary>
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
