namespace Vantrel.Core.FPS;

/// <summary>Buffers a key that was pressed a moment too early.</summary>
/// <param name="bufferTime">Seconds for which the press counts.</param>
public sealed class BufferedInput(float bufferTime)
{
    private float _lastPressTime = float.NegativeInfinity;

    public bool IsActive => GameTime.Now - _lastPressTime <= bufferTime;

    public void Press() => _lastPressTime = GameTime.Now;

    public void Clear() => _lastPressTime = float.NegativeInfinity;

    public bool Consume()
    {
        bool wasActive = IsActive;
        Clear();
        return wasActive;
    }
}
