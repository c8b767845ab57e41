using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>
/// Vehicle strip: a single row of cards, with nation tabs, rank filter and search. The owner supplies the vehicles, handles
/// clicks, and sets the selection.
/// </summary>
public sealed class HorizontalVehiclePickerController : IDisposable
{
    /// <summary>Scrolled distance for one notch of the mouse wheel, in units of the interface.</summary>
    private const double WheelStep = 184;
    private const double DefaultCardWidth = 176;

    /// <summary>
    /// UI virtualization: at most this many cards exist, around the centre of the view, with empty margins for all others. They
    /// show other vehicles when the centre has moved by more than the threshold, in cards, or has come near an end.
    /// </summary>
    private const int MaxRealizedCards = 64, RebindThreshold = 8;

    private readonly List<VehicleCard> _cards = [];
    private readonly List<Control> _leadingElements = [];
    private readonly HorizontalVehicleThumbnailLoader _thumbnailLoader = new();
    private readonly HorizontalVehicleCardBinder _cardBinder;
    private readonly HorizontalVehicleFilterController _filter;
    private readonly TextBlock _emptyHint = new() { Classes = { "empty" } };
    private readonly ScrollViewer _scroll;
    private readonly Panel _grid;

    /// <summary>Index of the first card's vehicle in the filtered list.</summary>
    private int _first;
    private string _selectedGuid = "";
    private bool _active;

    /// <param name="root">Holds the search field, the choice of ranks and the tabs.</param>
    /// <param name="scroll">Viewport of the strip.</param>
    /// <param name="grid">Holds the cards.</param>
    /// <param name="cardTemplate">Template of a vehicle card.</param>
    /// <param name="pickerTabTemplate">Template of a nation tab.</param>
    public HorizontalVehiclePickerController(Control root, ScrollViewer scroll, Panel grid, TemplateSlot cardTemplate, TemplateSlot pickerTabTemplate)
    {
        _filter = new HorizontalVehicleFilterController(root, pickerTabTemplate);
        _cardBinder = new HorizontalVehicleCardBinder(cardTemplate, (vehicle, clicks) => VehicleClicked?.Invoke(vehicle, clicks));
        _scroll = scroll;
        _grid = grid;
    }

    /// <summary>
    /// Raised at each click with the vehicle and the number of the click: 2 for the second click of a double click, otherwise 1.
    /// </summary>
    public event Action<VehicleInfo, int>? VehicleClicked;

    /// <inheritdoc cref="HorizontalVehicleFilterController.ExternalFilterCleared"/>
    public event Action? ExternalFilterCleared
    {
        add => _filter.ExternalFilterCleared += value;
        remove => _filter.ExternalFilterCleared -= value;
    }

    /// <summary>Whether an empty strip shows "nothing found". False for a collection that the player has yet to fill.</summary>
    public bool ShowsEmptyHint { get; set; } = true;

    public IReadOnlyList<VehicleInfo> FilteredVehicles => _filter.FilteredVehicles;

    /// <summary>Distance from one card to the next, in units of the interface.</summary>
    private double Stride => (_cards.Count > 0 && _cards[0].Root.Width > 0 ? _cards[0].Root.Width : DefaultCardWidth) + ((_grid as StackPanel)?.Spacing ?? 0);

    private int CenterIndex => (int)((_scroll.Offset.X + _scroll.Viewport.Width / 2) / Stride) - _leadingElements.Count;

    public void Activate()
    {
        if (_active)
            return;

        _active = true;
        _filter.FilteredVehiclesChanged += RebuildCards;
        _filter.Activate();
        _scroll.AddHandler(InputElement.PointerWheelChangedEvent, OnWheel, RoutingStrategies.Tunnel);
        _scroll.ScrollChanged += OnScrolled;
        RebuildCards();
    }

    public void Deactivate()
    {
        if (!_active)
            return;

        _active = false;
        _filter.FilteredVehiclesChanged -= RebuildCards;
        _filter.Deactivate();
        _scroll.RemoveHandler(InputElement.PointerWheelChangedEvent, OnWheel);
        _scroll.ScrollChanged -= OnScrolled;
        ReleaseCards();
    }

    public void Dispose() => Deactivate();

    public void SetVehicles(IEnumerable<VehicleInfo> vehicles) => _filter.SetVehicles(vehicles);

    /// <inheritdoc cref="HorizontalVehicleFilterController.SetExternalFilter"/>
    public void SetExternalFilter(Func<VehicleInfo, bool>? filter) => _filter.SetExternalFilter(filter);

    /// <inheritdoc cref="HorizontalVehicleFilterController.Refresh"/>
    public void Refresh() => _filter.Refresh();

    /// <summary>Removes the elements before the vehicles. Takes effect when the strip is rebuilt, like <see cref="AddLeadingElement"/>.</summary>
    public void ClearLeadingElements() => _leadingElements.Clear();

    /// <summary>Adds an element before the vehicles.</summary>
    public void AddLeadingElement(Control element) => _leadingElements.Add(element);

    /// <summary>Highlights a vehicle, now or once it has a card.</summary>
    public void SetSelectedVehicle(VehicleInfo? vehicle)
    {
        _selectedGuid = vehicle?.GetLoadGUID() ?? "";
        RefreshSelection();
    }

    public void ScrollTo(string vehicleGuid)
    {
        int index = FilteredVehicles.Select(static vehicle => vehicle.GetLoadGUID()).ToList().IndexOf(vehicleGuid);
        if (index < 0 || !_active)
            return;

        // Show half a neighbour on either side, too, or the strip would seem to end there.
        if (index >= _first && index < _first + _cards.Count)
            _cards[index - _first].Root.BringIntoView(new Rect(-Stride / 2, 0, 2 * Stride, 1));
        else
            _scroll.Offset = _scroll.Offset.WithX((_leadingElements.Count + index + 0.5) * Stride - _scroll.Viewport.Width / 2);
    }

    private void RebuildCards()
    {
        _grid.Children.RemoveRange(0, _grid.Children.Count - _cards.Count);
        _grid.Children.InsertRange(0, _leadingElements);
        if (FilteredVehicles.Count == 0 && ShowsEmptyHint)
        {
            _emptyHint.Text = LocalizationManager.Get("NoVehicleFound");
            _grid.Children.Insert(_leadingElements.Count, _emptyHint);
        }

        BindCards();
    }

    /// <summary>Shows the vehicles around the centre of the view. Reuses cards, as adding one costs more than setting all its texts.</summary>
    private void BindCards()
    {
        _thumbnailLoader.CancelAll(_cards);
        int count = Math.Min(MaxRealizedCards, FilteredVehicles.Count);
        _first = Math.Clamp(CenterIndex - MaxRealizedCards / 2, 0, FilteredVehicles.Count - count);
        DropCardsBeyond(count);
        for (int i = 0; i < count; i++)
        {
            VehicleInfo vehicle = FilteredVehicles[_first + i];
            if (i < _cards.Count)
            {
                _cards[i].Show(vehicle);
            }
            else
            {
                _cards.Add(_cardBinder.Bind(vehicle));
                _grid.Children.Add(_cards[i].Root);
            }

            _cards[i].Root.Margin = new Thickness(i == 0 ? _first * Stride : 0, 0, i == count - 1 ? (FilteredVehicles.Count - _first - count) * Stride : 0, 0);
        }

        RefreshSelection();
        UpdateThumbnails();
    }

    private void DropCardsBeyond(int count)
    {
        int surplus = Math.Max(0, _cards.Count - count);
        _grid.Children.RemoveRange(_grid.Children.Count - surplus, surplus);
        _cards[^surplus..].ForEach(_cardBinder.Recycle);
        _cards.RemoveRange(_cards.Count - surplus, surplus);
    }

    private void ReleaseCards()
    {
        _thumbnailLoader.CancelAll(_cards);
        DropCardsBeyond(0);
        _grid.Children.Clear();
    }

    private void RefreshSelection()
    {
        foreach (VehicleCard card in _cards)
            card.Root.Classes.Set("g-selected", card.Vehicle!.GetLoadGUID() == _selectedGuid);
    }

    private void OnScrolled(object? sender, ScrollChangedEventArgs e)
    {
        int wanted = Math.Clamp(CenterIndex - MaxRealizedCards / 2, 0, FilteredVehicles.Count - _cards.Count);
        bool isAtEnd = wanted == 0 || wanted == FilteredVehicles.Count - _cards.Count;
        if (Math.Abs(wanted - _first) > (isAtEnd ? 0 : RebindThreshold))
            BindCards();
        else
            UpdateThumbnails();
    }

    /// <summary>Loads the thumbnails of the cards in view. Uses the scroll position, as cards that just moved have no new layout yet.</summary>
    private void UpdateThumbnails()
    {
        double left = _scroll.Offset.X - (_leadingElements.Count + _first) * Stride;
        _thumbnailLoader.UpdateVisible(_cards, left / Stride, (left + _scroll.Viewport.Width) / Stride);
    }

    /// <summary>Scrolls sideways with the vertical wheel, as most mice have no horizontal one.</summary>
    private void OnWheel(object? sender, PointerWheelEventArgs e)
    {
        _scroll.Offset = _scroll.Offset.WithX(_scroll.Offset.X - (e.Delta.X + e.Delta.Y) * WheelStep);
        e.Handled = true;
    }
}
