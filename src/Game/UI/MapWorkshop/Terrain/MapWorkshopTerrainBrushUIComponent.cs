/*
 * Runs the panel for painting terrain: a grid of brush shapes, and controls for on/off, type,
 * size, strength and height. The choices are kept in fields, and MakeBrush turns the chosen
 * texture and size into the _brush grid. When another ground is selected, the stroke in progress
 * ends, the ground is stored, and the controls and brush are made again. Pointer handlers on the
 * scene view drive strokes, and Update paints while _activeBrushCommand is set. OnActivate has to
 * run before BindL10n, because RefreshControls uses the builder created there.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Vantrel.Core.GameMode.MapDIY;
using static Vantrel.Core.DIYTerrainBrushManager;

namespace Vantrel.Core.MapWorkshop;

/// <summary>Terrain brush for the selected ground. Each stroke is one undo step.</summary>
public sealed partial class MapWorkshopTerrainBrushUIComponent : MapWorkshopUIComponent, IUpdatable
{
    private const float RayMaxDistance = 500;
    private const int DefaultBrushSize = 10, MinBrushSize = 1, MaxBrushSize = 30;
    private const float DefaultBrushStrength = 1, MinBrushStrength = 0.1f, MaxBrushStrength = 5;
    private const float DefaultBrushHeight = 1, MinBrushHeight = -10, MaxBrushHeight = 10;

    /// <summary>
    /// Localization keys in the order of the eBrushType values. The index of a key is cast to the
    /// enum and back, so both must be reordered together.
    /// </summary>
    private static readonly string[] TypeKeys = ["Raise", "Lower", "SetHeight", "Smooth"];

    private readonly List<Texture> _brushTextures = [];
    private InspectorBuilder _builder = null!;
    private DIYMapTerrainItemComponent? _terrainItem;
    private bool _brushEnabled;
    private eBrushType _brushType;
    private int _brushSize = DefaultBrushSize;
    private float _brushStrength = DefaultBrushStrength, _brushHeight = DefaultBrushHeight;

    /// <summary>
    /// Null if no ground offers a readable texture; MakeBrush then does nothing.
    /// </summary>
    private Texture? _brushTex;
    private float[,]? _brush;
    private MapDIYTerrainBrushCommand? _activeBrushCommand;

    /// <summary>The mouse or finger that paints, and where it is, in pixels of the screen.</summary>
    private IPointer? _pointer;
    private Vector2 _pressPosition;

    /// <summary>Whether a stroke is in progress.</summary>
    public bool IsBrushing => _activeBrushCommand is not null;

    /// <summary>Whether a press in the scene starts a stroke.</summary>
    public bool CapturesPointer => _brushEnabled && _terrainItem is not null;

    public override void OnActivate()
    {
        // All types of ground share their brushes.
        _brushTextures.AddRange(DIYMapDataManager.Instance.GetAllDataList().OfType<DIYMapTerrainData>().SelectMany(static ground => ground.brushTextures).Where(BrushUtil.IsReadable).Distinct());
        _brushTex = _brushTextures.FirstOrDefault();
        _builder = new InspectorBuilder(UDocUIUtil.SharedTemplate, view.TerrainBrushContainer);
        // The index goes into the Tag for MarkShape and into the click handler, so the order of
        // _brushTextures must not change afterwards.
        foreach ((int index, Texture shape) in _brushTextures.Index())
        {
            Control cell = ctrl.GetTemplate("tpl-brush-tex")!.CloneInto(view.TerrainBrushTextures);
            cell.Tag = index;
            cell.Part<Icon>("brush-shape").Sprite = UiSprite.Of(shape);
            UDocUIUtil.OnClick(cell, () => ChooseShape(index));
        }

        MarkShape();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<MapWorkshopSelectionChangedEvent>(OnSelectionChanged);
        Listen<MobileLayoutChangedEvent>(_ => EndStroke());

        // Handle these events before the scene view does: a stroke must not select items or turn the camera.
        view.SceneView.AddHandler(InputElement.PointerPressedEvent, OnPressed, RoutingStrategies.Tunnel);
        view.SceneView.AddHandler(InputElement.PointerMovedEvent, OnMoved, RoutingStrategies.Tunnel);
        view.SceneView.AddHandler(InputElement.PointerReleasedEvent, OnReleased, RoutingStrategies.Tunnel);
        Listen(() => view.SceneView.PointerCaptureLost += OnCaptureLost, () => view.SceneView.PointerCaptureLost -= OnCaptureLost);
    }

    public override void BindL10n() => RefreshControls();

    public void Update(float dt)
    {
        // Paint gets the frame time and runs on each update of a stroke, whether or not the
        // pointer has moved.
        if (IsBrushing)
            Paint(dt);
    }

    public override void OnDeactivate()
    {
        EndStroke();
        DestroyPreview();
        _builder.Dispose();
        base.OnDeactivate();
    }

    private void OnSelectionChanged(MapWorkshopSelectionChangedEvent change)
    {
        // Anything but a ground, including an empty selection, gives null, which hides the panel
        // and turns CapturesPointer off.
        var ground = change.selected as DIYMapTerrainItemComponent;
        if (ground == _terrainItem)
            return;

        // Must come before the assignment, so that the stroke ends while _terrainItem is still the
        // ground being painted.
        EndStroke();
        _terrainItem = ground;
        RefreshControls();
        MakeBrush();
    }

    /// <summary>
    /// Builds the rows anew from the fields, so it serves a change of language, ground or type
    /// alike.
    /// </summary>
    private void RefreshControls()
    {
        SetVisible(view.TerrainBrushPanel, _terrainItem is not null);
        SetVisible(view.TerrainBrushTextures, _brushTextures.Count > 0);
        _builder.Begin();
        if (_terrainItem is not null)
            AddControls();
        _builder.End();
    }

    private void AddControls()
    {
        string enable = LocalizationManager.Get("IsEnableBrush"), type = LocalizationManager.Get("BrushType"), size = LocalizationManager.Get("BrushSize"), strength = LocalizationManager.Get("BrushStrength");
        _builder.AddToggle(enable, enable, _brushEnabled).onChanged = isOn => _brushEnabled = isOn;

        InspectorEnumRow types = _builder.AddEnum(type, type, Array.ConvertAll(TypeKeys, LocalizationManager.Get), (int)_brushType);
        types.onPrev = () => ChooseType((int)_brushType - 1);
        types.onNext = () => ChooseType((int)_brushType + 1);
        types.onIndexPicked = ChooseType;

        _builder.AddSlider(size, size, _brushSize, MinBrushSize, MaxBrushSize, whole: true).onChanged = chosen =>
        {
            // The grid depends on the size, so it is made again. Strength needs no such step,
            // because GenerateBrush does not take it.
            _brushSize = Math.Clamp((int)chosen, MinBrushSize, MaxBrushSize);
            MakeBrush();
        };
        _builder.AddSlider(strength, strength, _brushStrength, MinBrushStrength, MaxBrushStrength, whole: false).onChanged =
            chosen => _brushStrength = Math.Clamp(chosen, MinBrushStrength, MaxBrushStrength);
        // Flatten alone has a height row; ChooseType refreshes the controls to add or remove it.
        if (_brushType != eBrushType.Flatten)
            return;

        string height = LocalizationManager.Get("TerrainHeight");
        InspectorNumberRow level = _builder.AddNumber(height, height, whole: false);
        level.scrub.SetDisplayValue(_brushHeight);
        level.scrub.onValueChanged = (text, _) =>
        {
            // Unreadable text leaves the height as it was. The box is rewritten in both cases: 25
            // becomes 10, and a bad entry gives way to the last valid height.
            if (NumberScrubControl.TryRead(text, out float typed))
                _brushHeight = Math.Clamp(typed, MinBrushHeight, MaxBrushHeight);
            level.scrub.SetDisplayValue(_brushHeight);
        };
    }

    private void ChooseType(int type)
    {
        // Wraps around at both ends. Adding the length keeps the remainder from being negative: -1
        // gives (-1 + 4) % 4 = 3, and 4 gives 0.
        _brushType = (eBrushType)((type + TypeKeys.Length) % TypeKeys.Length);
        RefreshControls();
    }

    private void ChooseShape(int index)
    {
        _brushTex = _brushTextures[index];
        MakeBrush();
        MarkShape();
        ShowShape();
    }

    private void MarkShape()
    {
        foreach (Control cell in view.TerrainBrushTextures.Children)
            cell.Classes.Set(SelectedClass, cell.Tag is int index && _brushTextures[index] == _brushTex);
    }

    private void MakeBrush()
    {
        // Without a shape or a ground the previous _brush stays; OnSelectionChanged calls this
        // again once a ground is selected.
        if (_brushTex is null || _terrainItem is null)
            return;

        _brush = BrushUtil.GenerateBrush(_brushTex, _brushSize);
        ScalePreview();
    }
}
