using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Selected map items, with their outline and transform gizmo.</summary>
public sealed partial class MapWorkshopSelectionUIComponent : MapWorkshopUIComponent, IUpdatable
{
    private static readonly Color OutlineColor = new(1, 0, 0);

    private readonly WorkshopSelection<DIYMapItemComponent> _selection = new();

    /// <summary>The selection when it was last handled, to find out what has changed since.</summary>
    private readonly HashSet<DIYMapItemComponent> _previous = [];
    private SceneObject _outliner = null!;
    private Outline _outline = null!;

    public IReadOnlyList<DIYMapItemComponent> SelectedItems => _selection.Items;
    public DIYMapItemComponent? PrimarySelected => _selection.Primary;

    public override void OnActivate()
    {
        Gizmo.AxisMask = TransformGizmoManager.RuntimeHandleAxis.All;
        _group = new WorkshopGizmoGroup("MapDIY_GizmoPivot");
        _outliner = Scene.Create("MapDIY_Outliner");
        _outline = OutlineHelper.CreateOutlineWithDefaultParams(_outliner, null, OutlineColor);
        _spaceBar = new WorkshopGizmoModeBar(null, null, null, null, view.CoordToggleButton, view.CoordToggleIcon) { onSpaceClicked = ToggleSpace };
        _spaceBar.SetLocalSpace(!_useWorldSpace);
        view.DuplicateButton.Click += (_, _) => DuplicateSelected();
        view.DeleteButton.Click += (_, _) => DeleteSelected();
        SetVisible(view.SelectionActions, false);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_spaceBar.Attach, _spaceBar.Detach);
        AttachPointer();
        AttachGizmo();
        Listen(gameMode.ActiveGizmoType, OnGizmoTypeChanged);
    }

    public override void OnDeactivate()
    {
        if (!GameRoot.IsQuitting)
        {
            ClearSelection();
            Gizmo.Mode = EGizmoType.None;
            SceneNodeManager.ObjectDestroy(_outliner);
            _group.Dispose();
        }

        base.OnDeactivate();
    }

    public void Select(DIYMapItemComponent? item)
    {
        if (item is null)
            return;

        if (_selection.Set(item))
            HandleChange(isPick: true);
        else
            HighlightInTree();
    }

    /// <summary>Adds the item to the selection, or removes it if it is selected.</summary>
    public void ToggleSelect(DIYMapItemComponent? item)
    {
        if (item is not null && _selection.Toggle(item))
            HandleChange(isPick: _selection.Contains(item));
    }

    public void SetSelection(IReadOnlyList<DIYMapItemComponent>? items)
    {
        if (_selection.Set(items))
            HandleChange(isPick: true);
    }

    public void ClearSelection()
    {
        if (_selection.Clear())
            HandleChange(isPick: false);
    }

    /// <summary>Duplicates the selected items, and selects the copies once they have been created.</summary>
    public void DuplicateSelected() => gameMode.DuplicateItems(SelectedItems, copies =>
    {
        if (IsAlive)
            SetSelection(copies);
    });

    public void DeleteSelected()
    {
        DIYMapItemComponent[] items = [.. SelectedItems];
        ClearSelection();
        gameMode.DeleteItems(items);
    }

    /// <summary>Places a new item at the pointer, and selects it once it has been created.</summary>
    /// <param name="pixel">From the lower left.</param>
    public void PlaceAt(DIYMapBaseData data, Vector2 pixel)
    {
        if (CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        Ray ray = camera.ScreenRay(pixel);
        Vector3 position = DIYMapCreateUtil.CalcPlacePosition(ray.Origin, ray.Direction);
        if (data is DIYMapTerrainData)
        {
            // A terrain's origin is its corner, but the player points at its centre.
            position -= data.worldBoundsSize with { Y = 0 } / 2;
        }

        gameMode.ExecuteCommand(new MapDIYPlaceItemCommand(data.itemGUID, Gizmo.SnapPosition(position))
        {
            OnCreated = item =>
            {
                if (IsAlive)
                    Select(item);
            }
        });
    }

    /// <summary>Selects the items in the tree again, where the player may have selected a folder.</summary>
    private void HighlightInTree() => Entity.Get<MapWorkshopHierarchyUIComponent>()!.Show(SelectedItems);

    /// <param name="isPick">Whether to turn on the gizmo for the selected items.</param>
    private void HandleChange(bool isPick)
    {
        foreach (DIYMapItemComponent item in _previous)
        {
            if (item.Exists() && !_selection.Contains(item))
                item.OnDeselect();
        }

        foreach (DIYMapItemComponent item in SelectedItems)
        {
            if (!_previous.Contains(item))
                item.OnSelect();
        }

        _previous.Clear();
        _previous.UnionWith(SelectedItems);
        AttachGizmoToSelection();
        if (_transforms.Count == 0)
            gameMode.ActiveGizmoType.Set(eDIYControlType.None);
        else if (isPick && gameMode.ActiveGizmoType.Get() == eDIYControlType.None)
            gameMode.ActiveGizmoType.Set(eDIYControlType.Position);

        SetVisible(view.SelectionActions, SelectedItems.Count > 0);
        RefreshOutline();
        VtrEventManager.DispatchEvent(new MapWorkshopSelectionChangedEvent { selected = PrimarySelected, selectedItems = SelectedItems });
    }

    private void RefreshOutline()
    {
        OutlineHelper.ClearTargets(_outline);
        foreach (DIYMapItemComponent item in SelectedItems)
        {
            if (item.Exists() && item.Object.Get<DIYMapBaseReference>() is { } model)
                OutlineHelper.AddTargets(_outline, model.renderers);
        }
    }
}
