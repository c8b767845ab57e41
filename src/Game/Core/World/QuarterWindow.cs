namespace Vantrel.Core;

/// <summary>
/// Staggered updates: divides a quarter of a second into slots for different components, so that forty bots are not all updated in one frame.
/// </summary>
internal sealed class QuarterWindow
{
    private const float SlotInterval = GameWorld.QuarterInterval / GameWorld.QuarterSlotCount;

    private int _slotsFired;
    private float _timer;

    public List<IQuarterTickable>[] Slots { get; } = [.. Enumerable.Range(0, GameWorld.QuarterSlotCount).Select(static _ => new List<IQuarterTickable>())];

    /// <summary>Runs the slots that are due. Returns true when a quarter of a second has passed.</summary>
    public bool Advance(float dt)
    {
        _timer += dt;
        int due = Math.Min((int)(_timer / SlotInterval), GameWorld.QuarterSlotCount);
        while (_slotsFired < due)
        {
            List<IQuarterTickable> slot = Slots[_slotsFired++];
            for (int i = 0; i < slot.Count; i++)
            {
                IQuarterTickable item = slot[i];
                if (!item.Enabled)
                    continue;

                try
                {
                    item.QuarterTick(GameWorld.QuarterInterval);
                }
                catch (Exception e)
                {
                    GameWorld.Report("QuarterTick", e);
                }
            }
        }

        if (_timer < GameWorld.QuarterInterval)
            return false;

        // After a long frame, missed windows are skipped.
        _timer -= MathF.Floor(_timer / GameWorld.QuarterInterval) * GameWorld.QuarterInterval;
        _slotsFired = 0;
        return true;
    }

    public void Reset() => (_slotsFired, _timer) = (0, 0);
}
