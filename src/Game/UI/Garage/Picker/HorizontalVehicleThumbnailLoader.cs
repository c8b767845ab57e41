using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Loads the pictures of the cards in view and of a few beside them; a strip of all vehicles would hold hundreds.</summary>
internal sealed class HorizontalVehicleThumbnailLoader
{
    private const int BufferCards = 3;

    private readonly VehicleThumbnailBinder _thumbBinder = new();

    /// <summary>The cards whose pictures are there or on their way.</summary>
    private readonly HashSet<int> _requested = [];

    public void UpdateVisible(ScrollViewer scroll, IReadOnlyList<VehicleCard> cards)
    {
        // All cards are equally wide. Before the first layout they have no width at all.
        if (cards.Count == 0 || cards[0].Root.Bounds is not { Width: > 0 } firstCard)
            return;

        double stride = cards.Count > 1 ? cards[1].Root.Bounds.X - firstCard.X : firstCard.Width;
        double left = scroll.Offset.X - firstCard.X;
        int first = Math.Max(0, (int)Math.Floor(left / stride) - BufferCards);
        int last = Math.Min(cards.Count - 1, (int)Math.Ceiling((left + scroll.Viewport.Width) / stride) + BufferCards);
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

    /// <summary>The cards are going to show other vehicles.</summary>
    public void CancelAll(IReadOnlyList<VehicleCard> cards)
    {
        foreach (int index in _requested)
            _thumbBinder.Reset(cards[index].Thumbnail);
        _requested.Clear();
    }
}
