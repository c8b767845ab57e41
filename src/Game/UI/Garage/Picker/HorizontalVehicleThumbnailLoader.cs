namespace Vantrel.Core;

/// <summary>Loads only the thumbnails of visible cards and a few beside them.</summary>
internal sealed class HorizontalVehicleThumbnailLoader
{
    private const int BufferCards = 3;

    private readonly VehicleThumbnailBinder _thumbBinder = new();

    /// <summary>Indices of the cards with a loaded or requested thumbnail.</summary>
    private readonly HashSet<int> _requested = [];

    /// <param name="from">Start of the visible range, in cards from the first one.</param>
    /// <param name="to">End of the visible range.</param>
    public void UpdateVisible(IReadOnlyList<VehicleCard> cards, double from, double to)
    {
        int first = Math.Max(0, (int)Math.Floor(from) - BufferCards);
        int last = Math.Min(cards.Count - 1, (int)Math.Ceiling(to) + BufferCards);
        foreach (int index in _requested.Where(index => index < first || index > last).ToArray())
        {
            _thumbBinder.Reset(cards[index].Thumbnail);
            _requested.Remove(index);
        }

        for (int index = first; index <= last; index++)
        {
            if (_requested.Add(index))
                _thumbBinder.Load(cards[index].Thumbnail, cards[index].Vehicle, index);
        }
    }

    /// <summary>Call this before the cards show other vehicles.</summary>
    public void CancelAll(IReadOnlyList<VehicleCard> cards)
    {
        foreach (int index in _requested)
            _thumbBinder.Reset(cards[index].Thumbnail);
        _requested.Clear();
    }
}
