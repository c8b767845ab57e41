using System.Globalization;
using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core.MapWorkshop;

/// <summary>The catalogue: everything that can be put on a map, as cards that are dragged into the scene or, with fingers, tapped.</summary>
public sealed partial class MapWorkshopProjectUIComponent : MapWorkshopUIComponent
{
    private readonly List<string> _categories = [];

    /// <summary>All of them first, then the categories in their order.</summary>
    private readonly List<Button> _categoryLabels = [];

    private List<DIYMapBaseData> _allData = [];
    private UdocRowPool _cardPool = null!;
    private UITextPlaceholder _searchHint = null!;
    private string _searchQuery = "";

    /// <summary>Null for all.</summary>
    private string? _activeCategory;
    private Control? _selectedCard;

    public override void OnActivate()
    {
        _cardPool = new UdocRowPool(RootUI.GetTemplate("tpl-project-item")!, (Panel)view.ProjGridScroll.Content!);
        _searchHint = new UITextPlaceholder(view.SearchField, view.SearchHintLabel);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        _searchHint.Attach();
        view.SearchField.Changed += OnSearchChanged;
        VtrEventManager.AddListener<MobileLayoutChangedEvent>(OnLayoutChanged);
        VtrEventManager.AddListener<MapWorkshopPendingPlacementChangedEvent>(OnPendingPlacementChanged);
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        _searchHint.Detach();
        view.SearchField.Changed -= OnSearchChanged;
        VtrEventManager.RemoveListener<MobileLayoutChangedEvent>(OnLayoutChanged);
        VtrEventManager.RemoveListener<MapWorkshopPendingPlacementChangedEvent>(OnPendingPlacementChanged);
    }

    /// <summary>Items and categories are sorted by what the player reads.</summary>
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

    public override void OnRecycled()
    {
        base.OnRecycled();
        _allData.Clear();
        _categories.Clear();
        _categoryLabels.Clear();
        (_cardPool, _searchHint, _searchQuery, _activeCategory, _selectedCard) = (null!, null!, "", null, null);
    }

    private void RefreshData()
    {
        _allData = [.. DIYMapDataManager.Instance.GetAllDataList().OrderBy(static item => item.tag.GetDisplayName(), StringComparer.CurrentCulture).ThenBy(static item => item.GetDisplayName(), StringComparer.CurrentCulture)];
        _activeCategory = null;
        BuildCategories();
        ApplyFilter();
    }

    private void BuildCategories()
    {
        _categories.Clear();
        _categories.AddRange(_allData.Select(static item => item.tag.GetDisplayName()).Where(static name => name.Length > 0).Distinct());
        RebuildCategorySidebar();
    }

    private void RebuildCategorySidebar()
    {
        var sidebar = (Panel)view.ProjCategorySidebarScroll.Content!;
        sidebar.Children.Clear();
        _categoryLabels.Clear();
        Add(LocalizationManager.Get("All"), null);
        _categories.ForEach(category => Add(category, category));

        void Add(string text, string? category)
        {
            var label = (Button)RootUI.GetTemplate("tpl-category-item")!.CloneInto(sidebar);
            label.Content = text;
            label.Click += (_, _) => SetActiveCategory(category);
            label.Classes.Set(SelectedClass, category == _activeCategory);
            _categoryLabels.Add(label);
        }
    }

    private void SetActiveCategory(string? category)
    {
        if (category == _activeCategory)
            return;

        _activeCategory = category;
        int active = category is null ? 0 : _categories.IndexOf(category) + 1;
        for (int i = 0; i < _categoryLabels.Count; i++)
            _categoryLabels[i].Classes.Set(SelectedClass, i == active);
        ApplyFilter();
    }

    private void ApplyFilter()
    {
        string query = string.IsNullOrWhiteSpace(_searchQuery) ? "" : _searchQuery;
        DIYMapBaseData[] shown = [.. _allData.Where(item => (_activeCategory is null || item.tag.GetDisplayName() == _activeCategory)
            && (item.GetDisplayName().Contains(query, StringComparison.OrdinalIgnoreCase) || item.description.GetDisplayName().Contains(query, StringComparison.OrdinalIgnoreCase)))];
        RebuildGrid(shown);
        view.ItemCountLabel.Text = shown.Length.ToString(CultureInfo.InvariantCulture);
    }

    private void RebuildGrid(DIYMapBaseData[] items)
    {
        SelectCard(null);
        _cardPool.Reset();
        foreach (DIYMapBaseData item in items)
            _cardPool.Get(MakeCard, out _).Bind(item);
        _cardPool.End();
        view.ProjGridScroll.Offset = default;
    }

    private ProjectCardRow MakeCard(Control element)
    {
        var card = new ProjectCardRow(element);
        UDocUIUtil.OnClick(element, () => PickWithFinger(card));
        BindDrag(element, card);
        return card;
    }

    /// <summary>The next tap into the scene places it.</summary>
    private void PickWithFinger(ProjectCardRow card)
    {
        if (!IsMobileMode)
            return;

        SelectCard(card.Root);
        Entity.Get<MapWorkshopTouchInteractionUIComponent>()?.SetPendingPlacement(card.data);
    }

    private void SelectCard(Control? card)
    {
        _selectedCard?.Classes.Remove(SelectedClass);
        _selectedCard = card;
        card?.Classes.Add(SelectedClass);
    }

    private void OnSearchChanged(string text)
    {
        _searchQuery = text;
        ApplyFilter();
    }

    private void OnLayoutChanged(MobileLayoutChangedEvent change) => EndDrag();

    private void OnPendingPlacementChanged(MapWorkshopPendingPlacementChangedEvent change)
    {
        if (change.data is null)
            SelectCard(null);
    }

    /// <summary>A card of the catalogue.</summary>
    private sealed class ProjectCardRow(Control root)
    {
        private readonly Icon _preview = UDocUIUtil.FindElement<Icon>(root, "preview")!;
        private readonly TextBlock _name = UDocUIUtil.FindElement<TextBlock>(root, "item-name")!, _tag = UDocUIUtil.FindElement<TextBlock>(root, "tag")!;

        public Control Root => root;
        public DIYMapBaseData data { get; private set; } = null!;

        public void Bind(DIYMapBaseData item)
        {
            data = item;
            _preview.Sprite = UiSprite.Of(item.icon);
            if (_preview.Sprite is { } picture)
                _preview.Width = _preview.Height * picture.Width / picture.Height;
            (_name.Text, _tag.Text) = (item.GetDisplayName(), item.tag.GetDisplayName());
        }
    }
}
