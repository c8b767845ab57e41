/*
 * Fills a searchable grid with cards for the map items and lets a card be picked as the next item
 * to place. RefreshData loads and sorts the items, rebuilds the category buttons and applies the
 * filter; a later category click or search change just runs ApplyFilter again on the list in
 * memory. Cards come from a pool and are rebound to other items, so their handlers are attached
 * once and read the card's current data. OnActivate must run before AddListeners and BindL10n, as
 * both use objects that it creates.
 */
using System.Globalization;
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Catalogue of all items for maps, as cards that are dragged into the scene or, in the touch layout, tapped.</summary>
public sealed partial class MapWorkshopProjectUIComponent : MapWorkshopUIComponent
{
    /// <summary>
    /// Sorted by category name, then by item name. Filtering keeps this order, so the grid needs no
    /// sorting of its own.
    /// </summary>
    private List<DIYMapBaseData> _allData = [];
    private UdocRowPool _cardPool = null!;
    private UITextPlaceholder _searchHint = null!;

    /// <summary>Null for all categories.</summary>
    private string? _activeCategory;
    /// <summary>
    /// Root of the highlighted card, or null. Change it through SelectCard, so that the field and
    /// the style class agree.
    /// </summary>
    private Control? _selectedCard;

    private Panel CategorySidebar => (Panel)view.ProjCategorySidebarScroll.Content!;

    public override void OnActivate()
    {
        _cardPool = new UdocRowPool(RootUI.GetTemplate("tpl-project-item")!, (Panel)view.ProjGridScroll.Content!);
        _searchHint = new UITextPlaceholder(view.SearchField, view.SearchHintLabel);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_searchHint.Attach, _searchHint.Detach);
        Listen(() => view.SearchField.Changed += OnSearchChanged, () => view.SearchField.Changed -= OnSearchChanged);
        Listen<MobileLayoutChangedEvent>(_ => EndDrag());
        Listen<MapWorkshopPendingPlacementChangedEvent>(OnPendingPlacementChanged);
    }

    /// <summary>Reloads the cards, as items and categories are sorted by their translated names.</summary>
    public override void BindL10n()
    {
        _searchHint.SetText(LocalizationManager.Get("Search"));
        RefreshData();
    }

    public override void OnDeactivate()
    {
        EndDrag();
        _cardPool.Dispose();
        base.OnDeactivate();
    }

    private void RefreshData()
    {
        _allData = [.. DIYMapDataManager.Instance.GetAllDataList().OrderBy(static item => item.tag.GetDisplayName(), TextSearch.Order).ThenBy(static item => item.GetDisplayName(), TextSearch.Order)];
        // The category is kept as a translated name. One from before a change of language could
        // match no item and leave the grid empty, so the filter goes back to all.
        _activeCategory = null;
        BuildCategories();
        ApplyFilter();
    }

    private void BuildCategories()
    {
        CategorySidebar.Children.Clear();
        Add(LocalizationManager.Get("All"), null);
        // The items are already sorted by category, so the buttons appear in that order. Tags with
        // the same translated name share one button, and items whose tag has an empty name are
        // found under "All" alone.
        foreach (string category in _allData.Select(static item => item.tag.GetDisplayName()).Where(static name => name.Length > 0).Distinct())
            Add(category, category);
        MarkCategory();

        void Add(string text, string? category)
        {
            // The Tag holds the value that MarkCategory compares with _activeCategory. It is null
            // for "All", so that button is marked while no category is chosen.
            var label = (Button)RootUI.GetTemplate("tpl-category-item")!.CloneInto(CategorySidebar);
            (label.Content, label.Tag) = (text, category);
            label.Click += (_, _) => SetActiveCategory(category);
        }
    }

    private void SetActiveCategory(string? category)
    {
        // Choosing the same category again would rebuild the grid for nothing, losing the selected
        // card and the scroll position.
        if (category == _activeCategory)
            return;

        _activeCategory = category;
        MarkCategory();
        ApplyFilter();
    }

    private void MarkCategory()
    {
        foreach (Control label in CategorySidebar.Children)
            label.Classes.Set(SelectedClass, (string?)label.Tag == _activeCategory);
    }

    private void ApplyFilter()
    {
        // An item must pass both tests: its category matches, or none is chosen, and the search
        // finds its name or its description.
        DIYMapBaseData[] shown = [.. _allData.Where(item => (_activeCategory is null || item.tag.GetDisplayName() == _activeCategory)
            && TextSearch.Finds(view.SearchField.Value, item.GetDisplayName(), item.description.GetDisplayName()))];
        RebuildGrid(shown);
        view.ItemCountLabel.Text = shown.Length.ToString(CultureInfo.InvariantCulture);
    }

    private void RebuildGrid(DIYMapBaseData[] items)
    {
        // Deselects before the cards are reused. Otherwise the highlight would stay on a card that
        // now shows another item.
        SelectCard(null);
        _cardPool.Reset();
        foreach (DIYMapBaseData item in items)
            _cardPool.Get(MakeCard, out _).Bind(item);
        _cardPool.End();
        // Starts at the top again, as the old offset says nothing about the new set of cards.
        view.ProjGridScroll.Offset = default;
    }

    private ProjectCardRow MakeCard(Control element)
    {
        var card = new ProjectCardRow(element);
        // The handler captures the card and not an item, so a reused card passes on whatever item
        // it is bound to when clicked.
        UDocUIUtil.OnClick(element, () => PickWithFinger(card));
        BindDrag(element, card);
        return card;
    }

    /// <summary>In the touch layout, selects a card: the next tap into the scene places its item.</summary>
    private void PickWithFinger(ProjectCardRow card)
    {
        if (!IsMobileMode)
            return;

        // Highlights before reporting the placement, so that a resulting change event with null
        // data can still remove the highlight.
        SelectCard(card.Root);
        Entity.Get<MapWorkshopTouchInteractionUIComponent>()?.SetPendingPlacement(card.data);
    }

    private void SelectCard(Control? card)
    {
        _selectedCard?.Classes.Remove(SelectedClass);
        _selectedCard = card;
        card?.Classes.Add(SelectedClass);
    }

    private void OnSearchChanged(string text) => ApplyFilter();

    /// <summary>
    /// Removes the highlight once nothing is waiting to be placed. Other changes leave it alone, as
    /// PickWithFinger has already set it.
    /// </summary>
    private void OnPendingPlacementChanged(MapWorkshopPendingPlacementChangedEvent change)
    {
        if (change.data is null)
            SelectCard(null);
    }

    /// <summary>A card of the catalogue.</summary>
    private sealed class ProjectCardRow(Control root)
    {
        private readonly Icon _preview = root.Part<Icon>("preview");
        private readonly TextBlock _name = root.Part<TextBlock>("item-name"), _tag = root.Part<TextBlock>("tag");

        public Control Root => root;
        public DIYMapBaseData data { get; private set; } = null!;

        public void Bind(DIYMapBaseData item)
        {
            data = item;
            _preview.Sprite = UiSprite.Of(item.icon);
            // Fits the width to the picture's proportions at a fixed height: at height 80, a
            // picture of 200 by 100 gets 80 * 200 / 100 = 160. Without a picture, the width stays
            // as it was.
            if (_preview.Sprite is { } picture)
                _preview.Width = _preview.Height * picture.Width / picture.Height;
            (_name.Text, _tag.Text) = (item.GetDisplayName(), item.tag.GetDisplayName());
        }
    }
}
