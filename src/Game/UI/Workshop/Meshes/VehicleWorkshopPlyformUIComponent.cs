/*
 * Connects the modelling toolbar and shelf to the mesh editor of the game mode. Buttons and keys
 * call the editor or change its element mode; changes of either edit type come back through
 * listeners to RefreshLayouts, and a changed selection to RefreshStatus, so the view follows the
 * editor's state. Slider values are kept in fields and read when a tool button is clicked.
 * Splitting and merging concern whole parts, so they go through a command or a pick list.
 * OnActivate has to run before AddListeners, which uses the drag helper made there.
 */
using System.Globalization;
using Avalonia.Controls;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.VehicleDIY;

namespace Vantrel.Core.VehicleWorkshop;

/// <summary>Toolbar and tool shelf for modelling the mesh of a part.</summary>
public sealed class VehicleWorkshopPlyformUIComponent : VehicleWorkshopUIComponent, IUpdatable
{
    private const float DefaultSize = 0.2f;
    private const string ShelfGroup = "VEHICLE_DIY_TOOL_SHELF";

    private float _extrudeDistance = DefaultSize, _bevelAmount = DefaultSize;
    private int _smoothingGroup;
    private FloatingPanelDragHelper _shelfDrag = null!;

    private RuntimePlyformContainer Editor => gameMode.Plyform;
    private bool IsModelling => gameMode.CurEditType.Get() == EEditType.Plyform;

    public override void OnActivate()
    {
        _shelfDrag = new FloatingPanelDragHelper(ShelfGroup, view.PlyformShelf, view.PfShelfDragHandle, view.SceneView);
        // The sliders take their values from the fields before HookButtons attaches the Changed
        // handlers, so the fields are the source of the starting values.
        view.PfExtrudeSlider.SetQuietly(_extrudeDistance);
        view.PfBevelSlider.SetQuietly(_bevelAmount);
        view.PfSmoothSlider.SetQuietly(_smoothingGroup);
        ShowParameters();
        HookButtons();
        RefreshLayouts();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen(_shelfDrag.Register, _shelfDrag.Unregister);
        Listen<FreeCameraClickScreenEvent>(HandleFreeCameraClickScreen);
        // Both edit types are watched because the first decides whether the bar and shelf are
        // shown, and the second which element button is highlighted.
        Listen(gameMode.CurEditType, (_, _) => RefreshLayouts());
        Listen(Editor.CurEditType, (_, _) => RefreshLayouts());
        Listen(Editor.OnSelectionObjectChanged, RefreshStatus);
    }

    public override void BindL10n()
    {
        view.PfShelfTitleLabel.Text = LocalizationManager.Get("PolyTool");
        foreach ((TextBlock label, string key) in ((TextBlock, string)[])[(view.PfObjectLabel, "EndEdit"), (view.PfVertexLabel, "Vert"), (view.PfEdgeLabel, "Edge"), (view.PfFaceLabel, "Face")])
            label.Text = LocalizationManager.Get(key);
        foreach ((Button button, string key) in ((Button, string)[])
        [
            (view.PfExtrudeButton, "Extrude"), (view.PfBevelButton, "BevelEdges"), (view.PfSmoothButton, "SmoothingFace"), (view.PfSubdivideButton, "Subdivide"),
            (view.PfFlipNormalButton, "FlipNormal"), (view.PfSplitFaceButton, "SplitFace"), (view.PfMergePolyButton, "MergePoly"), (view.PfMergeSameGroupButton, "MergeSameGroupPoly"),
            (view.PfMergeCenterButton, "MergeCenter"), (view.PfMergeFirstButton, "MergeFirst"), (view.PfFillHolesButton, "FillHoles"), (view.PfInvertSelectionButton, "ReverseSelect"),
            (view.PfDeleteButton, "Delete")
        ])
        {
            button.Content = LocalizationManager.Get(key);
        }

        foreach ((Control control, string key) in ((Control, string)[])
        [
            (view.PfExtrudeButton, "ExtrudeHelp"), (view.PfBevelButton, "BevelHelp"), (view.PfSmoothButton, "SmoothingHelp"),
            (view.PfExtrudeSlider, "ExtrudeDistance"), (view.PfBevelSlider, "BevelAmount"), (view.PfSmoothSlider, "SmoothingGroupIndex")
        ])
        {
            ToolTip.SetTip(control, LocalizationManager.Get(key));
        }

        // The status text contains a translated word, so it has to be built again with the other
        // labels.
        RefreshStatus();
    }

    /// <summary>Keys: Tab starts and ends mesh editing; 1, 2 and 3 select vertices, edges or faces.</summary>
    public void Update(float dt)
    {
        if (!CanUseShortcuts || gameMode.IsBusy)
            return;

        Keyboard keys = SceneHost.Current.Service<InputDevices>().Keyboard;
        if (keys.WasPressed(Key.Tab))
            gameMode.ToggleMeshEdit();
        // Checked after Tab, since Tab has to work outside mesh editing too, while the digit keys
        // act on the element mode of a mesh being edited.
        if (!IsModelling)
            return;

        foreach ((Key key, EPlyformEditType mode) in (ReadOnlySpan<(Key, EPlyformEditType)>)[(Key.Digit1, EPlyformEditType.Vert), (Key.Digit2, EPlyformEditType.Edge), (Key.Digit3, EPlyformEditType.Face)])
        {
            if (keys.WasPressed(key))
                SetElementMode(mode);
        }
    }

    private void HookButtons()
    {
        view.PfObjectButton.Click += (_, _) => gameMode.EditObject();
        view.PfVertexButton.Click += (_, _) => SetElementMode(EPlyformEditType.Vert);
        view.PfEdgeButton.Click += (_, _) => SetElementMode(EPlyformEditType.Edge);
        view.PfFaceButton.Click += (_, _) => SetElementMode(EPlyformEditType.Face);

        // The lambda reads the field at the moment of the click, so the tool uses the latest
        // slider value and not the one from when the handler was attached.
        view.PfExtrudeButton.Click += (_, _) => Editor.Extrude(_extrudeDistance);
        view.PfBevelButton.Click += (_, _) => Editor.BevelEdges(_bevelAmount);
        view.PfSmoothButton.Click += (_, _) => Editor.SmoothFace(_smoothingGroup);
        view.PfSubdivideButton.Click += (_, _) => Editor.Subdivide();
        view.PfFlipNormalButton.Click += (_, _) => Editor.FlipNormal();
        view.PfMergeCenterButton.Click += (_, _) => Editor.Merge(collapseToFirst: false);
        view.PfMergeFirstButton.Click += (_, _) => Editor.Merge(collapseToFirst: true);
        view.PfFillHolesButton.Click += (_, _) => Editor.FillHoles();
        view.PfInvertSelectionButton.Click += (_, _) => Editor.ReverseSelect();
        view.PfDeleteButton.Click += (_, _) => Editor.Delete();
        view.PfSplitFaceButton.Click += (_, _) => SplitFaces();
        // The rule is passed in by OfferMerge at click time, so the static lambda captures nothing
        // and cannot hold on to a part picked earlier.
        view.PfMergePolyButton.Click += (_, _) => OfferMerge(static (rule, mode) => new MergePlyformItems(rule, mode));
        view.PfMergeSameGroupButton.Click += (_, _) => OfferMerge(static (rule, mode) => new MergeSameGroupPlyformItems(rule, mode));

        view.PfExtrudeSlider.Changed += value => SetParameter(() => _extrudeDistance = value);
        view.PfBevelSlider.Changed += value => SetParameter(() => _bevelAmount = value);
        // The cast drops the fraction instead of rounding: a slider value of 2.9 gives group 2.
        view.PfSmoothSlider.Changed += value => SetParameter(() => _smoothingGroup = (int)value);
    }

    /// <summary>
    /// Runs the assignment first and then rewrites the labels, so that they show the new value.
    /// </summary>
    private void SetParameter(Action set)
    {
        set();
        ShowParameters();
    }

    private void ShowParameters()
    {
        // The invariant culture keeps the decimal point in every language: 0.2 is shown as 0.20,
        // never as 0,20.
        view.PfExtrudeParamLabel.Text = _extrudeDistance.ToString("F2", CultureInfo.InvariantCulture);
        view.PfBevelParamLabel.Text = _bevelAmount.ToString("F2", CultureInfo.InvariantCulture);
        view.PfSmoothParamLabel.Text = $"{_smoothingGroup}";
    }

    private void SetElementMode(EPlyformEditType mode) => Editor.CurEditType.Set(mode);

    private void HandleFreeCameraClickScreen(FreeCameraClickScreenEvent tap)
    {
        if (IsModelling)
            Editor.Select(tap.clickPos, gameMode.isMultiSelectHeld.Get());
    }

    private void RefreshLayouts()
    {
        SetVisible(view.PlyformBar, IsModelling);
        SetVisible(view.PlyformShelf, IsModelling);
        // While hidden, the highlights may be out of date. They are set again when the edit type
        // changes back to modelling, as that calls this method.
        if (!IsModelling)
            return;

        EPlyformEditType mode = Editor.CurEditType.Get();
        view.PfObjectButton.Classes.Set(SelectedClass, mode == EPlyformEditType.None);
        view.PfVertexButton.Classes.Set(SelectedClass, mode == EPlyformEditType.Vert);
        view.PfEdgeButton.Classes.Set(SelectedClass, mode == EPlyformEditType.Edge);
        view.PfFaceButton.Classes.Set(SelectedClass, mode == EPlyformEditType.Face);
        // At most one of these three classes is on at a time, which lets styles tell the element
        // modes apart. In mode None all three are off.
        view.PlyformShelf.Classes.Set("vw-pf-shelf--vert", mode == EPlyformEditType.Vert);
        view.PlyformShelf.Classes.Set("vw-pf-shelf--edge", mode == EPlyformEditType.Edge);
        view.PlyformShelf.Classes.Set("vw-pf-shelf--face", mode == EPlyformEditType.Face);
        RefreshStatus();
    }

    private void RefreshStatus()
    {
        // Face is also the fallback for None. Without an operation the text is empty, so the word
        // matters only when there is something to count.
        string kind = Editor.CurEditType.Get() switch { EPlyformEditType.Vert => "Vert", EPlyformEditType.Edge => "Edge", _ => "Face" };
        view.PfStatusLabel.Text = Editor.TryGetOperation(out IPlyformOperation? operation) ? $"{operation.SelectedCount} {LocalizationManager.Get(kind)}" : "";
    }

    /// <summary>Separates the selected faces into a new part. Leaves mesh editing, as this changes whole parts.</summary>
    private void SplitFaces()
    {
        // Needs a picked part and a selection of some faces, but not all: of a mesh with 6 faces,
        // 1 to 5 can be split off. Splitting all of them would leave the original part without
        // faces.
        if (gameMode.CurPickedRule.Get()?.Rule is not { } rule || Editor.selectedMesh is not { } mesh || Editor.GetSelectedFace() is not { Count: > 0 } selected || selected.Count == mesh.Shape.Faces.Count)
            return;

        // The faces are copied, and the rule and mesh already held in locals, before EditObject
        // ends mesh editing. The command then doesn't depend on what that does to the live
        // selection.
        PolyFace[] faces = [.. selected];
        gameMode.EditObject();
        gameMode.ExecuteCommand(new VehicleDIYSplitPlyformCommand(gameMode, rule, mesh, faces), isReDo: false);
    }

    /// <summary>
    /// The list of candidates is built anew on each click, so it reflects the design at that
    /// moment. If the entity has no pick list component, makeItems is not called at all.
    /// </summary>
    private void OfferMerge(Func<DIYUserDefined.Rule, VehicleDIYGameMode, AbstractMergePlyformItems> makeItems)
    {
        if (gameMode.CurPickedRule.Get()?.Rule is { } rule)
            Entity.Get<VehicleWorkshopPickItemsUIComponent>()?.SetPickItemHandler(makeItems(rule, gameMode));
    }
}
