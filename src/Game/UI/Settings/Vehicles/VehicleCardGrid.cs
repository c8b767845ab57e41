/*
 * Shows vehicles as cards in the rows of a virtualized list, whose items are only row numbers;
 * BindRow turns a number into vehicles. The first size change sets the column count through
 * FitColumns, and only then can Show produce rows. Row controls and their cards are kept in
 * _cardsOf and reused, so RefreshMarks can restyle them without building anything.
 */
using Avalonia.Collections;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Virtualized grid of vehicle cards, with as many columns as fit.</summary>
internal sealed class VehicleCardGrid : IDisposable
{
    private const double CardWidth = 176, Gap = 8, ScrollBarWidth = 16;

    /// <summary>New cards are expensive, so the first frame of a grid builds only this many rows.</summary>
    private const int InitialRows = 3;

    private readonly VehicleThumbnailBinder _thumbnails = new(maxConcurrentLoads: 4);
    private readonly Dictionary<Control, List<VehicleCard>> _cardsOf = [];
    private readonly VirtualizedList _list;
    private readonly Control _emptyHint;
    private readonly Action<VehicleInfo> _onClicked;
    private readonly Func<VehicleInfo, bool> _isMarked;
    private IReadOnlyList<VehicleInfo> _vehicles = [];

    /// <summary>Number of cards in a row; 0 until the list has been laid out.</summary>
    private int _columns;

    /// <param name="emptyHint">Shown while there are no vehicles.</param>
    /// <param name="isMarked">Whether a vehicle's card is framed and ticked.</param>
    public VehicleCardGrid(VirtualizedList list, Control emptyHint, Action<VehicleInfo> onClicked, Func<VehicleInfo, bool> isMarked)
    {
        (_list, _emptyHint, _onClicked, _isMarked) = (list, emptyHint, onClicked, isMarked);
        list.MakeRow = MakeRow;
        list.BindRow = BindRow;
        list.UnbindRow = row => _cardsOf[row].ForEach(card => _thumbnails.Reset(card.Thumbnail));
        list.SizeChanged += (_, _) => FitColumns();
    }

    public void Show(IReadOnlyList<VehicleInfo> vehicles)
    {
        // A copy, so that later changes to the caller's list cannot shift the indexes that BindRow
        // uses.
        _vehicles = [.. vehicles];
        _emptyHint.IsVisible = vehicles.Count == 0;
        // Rounds up for a partly filled last row: 10 vehicles in 4 columns give (10 + 3) / 4 = 3
        // rows. Without columns there are no rows yet; FitColumns calls Show again.
        int count = _columns == 0 ? 0 : (vehicles.Count + _columns - 1) / _columns;
        int first = _cardsOf.Count == 0 ? Math.Min(InitialRows, count) : count;
        var rows = new AvaloniaList<int>(Enumerable.Range(0, first));
        _list.ItemsSource = rows;
        if (first < count)
            _list.After(0, () => rows.AddRange(Enumerable.Range(first, count - first)));
    }

    public void RefreshMarks()
    {
        foreach (VehicleCard card in _cardsOf.Values.SelectMany(static cards => cards))
            UpdateHighlight(card);
    }

    public void Dispose() => _thumbnails.DisposeAll();

    private void FitColumns()
    {
        // n cards take n * 176 + (n - 1) * 8, so one extra gap makes the width divisible by 184: a
        // width of 768 gives 760 / 184, thus 4 columns. A list without width still gets 1.
        int columns = Math.Max(1, (int)((_list.Bounds.Width - ScrollBarWidth + Gap) / (CardWidth + Gap)));
        if (columns == _columns)
            return;

        _columns = columns;
        Show(_vehicles);
    }

    private Control MakeRow()
    {
        var row = new StackPanel { Orientation = Avalonia.Layout.Orientation.Horizontal, Spacing = Gap };
        _cardsOf.Add(row, []);
        return row;
    }

    private void BindRow(Control row, int index)
    {
        List<VehicleCard> cards = _cardsOf[row];
        int first = index * _columns, count = Math.Min(_columns, _vehicles.Count - first);
        while (cards.Count < count)
        {
            cards.Add(new VehicleCard(UDocUIUtil.SharedTemplate("VehicleChoiceCard"), _onClicked));
            ((Panel)row).Children.Add(cards[^1].Root);
        }

        // Cards beyond the count, as in a short last row, are hidden and kept for the row's next
        // use.
        for (int i = 0; i < cards.Count; i++)
        {
            cards[i].Root.IsVisible = i < count;
            if (i >= count)
                continue;

            VehicleInfo vehicle = _vehicles[first + i];
            cards[i].Show(vehicle);
            UpdateHighlight(cards[i]);
            _thumbnails.Load(cards[i].Thumbnail, vehicle, first + i);
        }
    }

    private void UpdateHighlight(VehicleCard card) => card.Root.Classes.Set("g-selected", card.Vehicle is { } vehicle && _isMarked(vehicle));
}
