/*
 * Manages two resizable docks and moves the one catalogue control, view.Project, between them.
 * ProjectZone says which dock holds it and is kept in the profile; _projectTabActive matters while
 * the zone is Right, where catalogue and inspector share a dock. SetProjectZone saves a new zone
 * and calls ApplyLayout, which reparents the control and ends in RefreshTabs; a click on a tab
 * needs only RefreshTabs. OnActivate creates the resizers that AddListeners attaches, so it must
 * run first.
 */
using Avalonia.Controls;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Position of the catalogue.</summary>
public enum MapWorkshopDockZone { Bottom = 0, Right = 1 }

/// <summary>Docks on the right and at the bottom: their sizes, and the position of the catalogue.</summary>
public sealed class MapWorkshopDockUIComponent : MapWorkshopUIComponent
{
    private const double RightMinWidth = 150, RightMaxRatio = 0.4, BottomMinHeight = 150, BottomMaxRatio = 0.6;

    // Keys in the player's profile.
    private const string ZoneKey = "PROJECT_DOCK", RightWidthKey = "RIGHT_DOCK_WIDTH", BottomHeightKey = "BOTTOM_DOCK_HEIGHT",
        RightCollapsedKey = "RIGHT_DOCK_COLLAPSED", BottomCollapsedKey = "BOTTOM_DOCK_COLLAPSED";

    private UIPanelResizer _rightResizer = null!, _bottomResizer = null!;

    /// <summary>Whether the catalogue's tab is selected, not the inspector's, while both are in the right dock.</summary>
    private bool _projectTabActive;

    public MapWorkshopDockZone ProjectZone { get; private set; }

    private bool IsProjectShownRight => ProjectZone == MapWorkshopDockZone.Right && _projectTabActive;

    public override void OnActivate()
    {
        Control bounds = RootUI.UIDocument.Root;
        // The docks lie at the right and bottom edges, so a drag towards smaller coordinates has
        // to enlarge them; hence invertDelta.
        _rightResizer = new UIPanelResizer(view.RightDockDragHandle, view.RightDock, bounds, UIResizeAxis.Horizontal, RightMinWidth, RightMaxRatio, invertDelta: true);
        _rightResizer.BindFoldButton(view.RightDockFoldButton);
        _bottomResizer = new UIPanelResizer(view.BottomDockDragHandle, view.BottomDock, bounds, UIResizeAxis.Vertical, BottomMinHeight, BottomMaxRatio, invertDelta: true);
        _bottomResizer.BindFoldButton(view.BottomDockFoldButton);
        BindPanelStorage(_rightResizer, RightWidthKey, RightCollapsedKey);
        BindPanelStorage(_bottomResizer, BottomHeightKey, BottomCollapsedKey);

        view.RightInspectorTabButton.Click += (_, _) => ShowProjectTab(false);
        view.RightProjectTabButton.Click += (_, _) => ShowProjectTab(true);
        view.RightDockLayoutButton.Click += (_, _) => SetProjectZone(MapWorkshopDockZone.Bottom);
        view.BottomDockLayoutButton.Click += (_, _) => SetProjectZone(MapWorkshopDockZone.Right);
        // The default of 0 means Bottom. _projectTabActive is not stored, so a catalogue restored
        // to the right dock starts hidden behind the inspector's tab.
        ProjectZone = (MapWorkshopDockZone)(int)StorageAPI.GetNumberValue(StorageGroup, ZoneKey, 0);
        ApplyLayout();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_rightResizer.Attach, _rightResizer.Detach);
        Listen(_bottomResizer.Attach, _bottomResizer.Detach);
    }

    public override void BindL10n()
    {
        view.RightInspectorTabButton.Content = LocalizationManager.Get("Inspector");
        view.RightProjectTabButton.Content = view.BottomProjectTabButton.Content = LocalizationManager.Get("MW_Project");
        ToolTip.SetTip(view.RightDockLayoutButton, LocalizationManager.Get("Layout"));
        ToolTip.SetTip(view.BottomDockLayoutButton, LocalizationManager.Get("Layout"));
    }

    private void SetProjectZone(MapWorkshopDockZone zone)
    {
        // Returns before the selected tab changes or the profile is saved. A real move to the
        // right also selects the catalogue's tab, so that the moved control stays in view.
        if (zone == ProjectZone)
            return;

        (ProjectZone, _projectTabActive) = (zone, zone == MapWorkshopDockZone.Right);
        StorageAPI.SetNumberValue(StorageGroup, ZoneKey, (int)zone);
        StorageAPI.SaveStorage();
        ApplyLayout();
    }

    private void ShowProjectTab(bool isProject)
    {
        // The flag stays false while the catalogue is at the bottom, so the inspector cannot be
        // hidden by it.
        _projectTabActive = isProject && ProjectZone == MapWorkshopDockZone.Right;
        RefreshTabs();
    }

    private void ApplyLayout()
    {
        bool isRight = ProjectZone == MapWorkshopDockZone.Right;
        SetVisible(view.RightProjectTabButton, isRight);
        SetVisible(view.BottomDock, !isRight);
        SetVisible(view.BottomDockDragHandle, !isRight);
        Panel slot = isRight ? view.RightDockSlot : view.BottomDockSlot;
        // A control can have one parent at a time, so it must leave its old panel before the new
        // slot takes it. If it is already in the slot, it is left alone.
        if (view.Project.Parent != slot)
        {
            (view.Project.Parent as Panel)?.Children.Remove(view.Project);
            slot.Children.Add(view.Project);
        }

        RefreshTabs();
    }

    private void RefreshTabs()
    {
        view.RightInspectorTabButton.Classes.Set(SelectedClass, !IsProjectShownRight);
        view.RightProjectTabButton.Classes.Set(SelectedClass, IsProjectShownRight);
        SetVisible(view.Inspector, !IsProjectShownRight);
        // At the bottom the catalogue does not depend on the tabs. With zone Right and the
        // inspector's tab selected, both the catalogue and its layout button are hidden.
        SetVisible(view.Project, ProjectZone == MapWorkshopDockZone.Bottom || _projectTabActive);
        SetVisible(view.RightDockLayoutButton, IsProjectShownRight);
    }
}
