/*
 * Turns a press, drag and release on the map into one undoable change of the terrain. BeginStroke
 * keeps the heights from before the stroke in _activeBrushCommand; pointer moves update just
 * _pressPosition, and Paint casts a ray from there to change the ground by frame time. EndStroke,
 * reached by release or by lost capture, records the final heights and gives the command to the
 * game mode. The preview square is created by the first stroke, hidden between strokes and reused
 * until DestroyPreview.
 */
using Avalonia.Input;
using Vantrel.Core.GameMode.MapDIY;

namespace Vantrel.Core.MapWorkshop;

// Brush strokes, and the preview of the brush.
public sealed partial class MapWorkshopTerrainBrushUIComponent
{
    /// <summary>Height of the preview above the ground, in metres, so that gentle slopes do not hide it.</summary>
    private const float PreviewHeight = 0.5f;

    /// <summary>The brush strength is defined per frame at this rate, and scaled to the actual frame time.</summary>
    private const float ReferenceFps = 60;

    private static readonly ShaderProperty BaseMap = ShaderProperty.Id("_BaseMap"), BaseColor = ShaderProperty.Id("_BaseColor");

    private SceneObject? _brushPreviewGo;
    private Material? _brushPreviewMat;

    private void OnPressed(object? sender, PointerPressedEventArgs e)
    {
        // The event stays unhandled here, so other listeners can still use the press.
        if (!CapturesPointer || !e.GetCurrentPoint(view.SceneView).Properties.IsLeftButtonPressed)
            return;

        // Ignore a second finger.
        e.Handled = true;
        if (IsBrushing)
            return;

        // Later events are compared with this pointer, so another finger can neither move nor end
        // the stroke.
        _pointer = e.Pointer;
        UpdatePointerPosition(e);
        BeginStroke(_terrainItem!);
    }

    private void OnMoved(object? sender, PointerEventArgs e)
    {
        if (IsBrushing && e.Pointer == _pointer)
            UpdatePointerPosition(e);
    }

    private void OnReleased(object? sender, PointerReleasedEventArgs e)
    {
        if (!IsBrushing || e.Pointer != _pointer || e.InitialPressMouseButton != Avalonia.Input.MouseButton.Left)
            return;

        UpdatePointerPosition(e);
        EndStroke();
        e.Handled = true;
    }

    private void OnCaptureLost(object? sender, PointerCaptureLostEventArgs e)
    {
        // After a normal release EndStroke has already cleared _pointer, so a capture loss that
        // follows does not match.
        if (e.Pointer == _pointer)
            EndStroke();
    }

    private void UpdatePointerPosition(PointerEventArgs e) => _pressPosition = UDocUIUtil.PanelToScreen(RootUI.UIDocument.Root, e.GetPosition(RootUI.UIDocument.Root));

    private void BeginStroke(DIYMapTerrainItemComponent ground)
    {
        ground.UpdateMesh(isColliderUpdate: true);
        // The heights must be captured before the first Paint, because undo returns to them.
        _activeBrushCommand = new MapDIYTerrainBrushCommand(ground, ground.CaptureVertexHeights());
        if (!_brushPreviewGo.Exists())
            CreatePreview();
        // Runs for each stroke, since a preview kept from an earlier one may have the scale of
        // another brush size.
        ScalePreview();
        _brushPreviewGo!.Active = true;
    }

    private void EndStroke()
    {
        if (_activeBrushCommand is not { } stroke)
            return;

        (_activeBrushCommand, _pointer) = (null, null);
        if (_brushPreviewGo.Exists())
            _brushPreviewGo.Active = false;
        // If the ground was destroyed during the stroke, the state is already reset and the
        // preview hidden, but no command is recorded.
        if (!_terrainItem.Exists())
            return;

        _terrainItem.UpdateMesh(isColliderUpdate: true);
        stroke.CaptureAfterState();
        // A stroke that changed no height adds no undo step.
        if (stroke.HasChanged())
            gameMode.ExecuteCommand(stroke);
    }

    private void Paint(float dt)
    {
        if (!_terrainItem.Exists() || CamManager.Instance.GetGameCamera() is not { } camera)
            return;

        Ray ray = camera.ScreenRay(_pressPosition);
        if (!Physics.Raycast(ray.Origin, ray.Direction, out RayHit hit, RayMaxDistance, 1 << SceneLayers.TerrainLayer))
            return;

        // The preview follows the pointer even when no brush is chosen and nothing is painted.
        if (_brushPreviewGo.Exists())
            _brushPreviewGo.Transform.Position = hit.Point + Vector3.UnitY * PreviewHeight;
        if (_brush is null)
            return;

        DIYMapTerrainItemComponentJson grid = _terrainItem.terrainJson;
        Vector3 position = hit.Point - _terrainItem.Transform.Position;
        // Converts metres from the terrain's origin to a grid index, then steps back half a brush
        // to its first corner. With width 100, size 200, position 25 and brush size 5, this is 50
        // - 2 = 48. Near the low edge the result can be negative.
        int x = (int)(position.X / grid.serializedWidthX * grid.serializedSizeX) - _brushSize / 2;
        int z = (int)(position.Z / grid.serializedWidthZ * grid.serializedSizeZ) - _brushSize / 2;
        // The strength is independent of the frame rate: a frame of 1/60 s applies it once, a
        // frame of 1/30 s twice.
        DIYTerrainBrushManager.Modify(_terrainItem, x, z, _brush, _brushType, _brushStrength * dt * ReferenceFps, _brushHeight);
        // The collider is left alone on each frame; EndStroke updates it once.
        _terrainItem.UpdateMesh(isColliderUpdate: false);
    }

    private void CreatePreview()
    {
        var square = new MeshBuilder();
        // The square has side 1 and is centred on its origin, so the scale set in ScalePreview
        // equals its side length.
        square.AddQuad(new Vector3(-0.5f, 0, -0.5f), Vector3.UnitX, Vector3.UnitZ);
        _brushPreviewMat = new Material(Shaders.Get("transparent"));
        _brushPreviewMat.Set(BaseColor, new Color(0, 0, 1, 0.5f));
        _brushPreviewGo = Scene.Create("BrushPreview");
        _brushPreviewGo.Add<MeshRenderer>(renderer => (renderer.Mesh, renderer.Materials) = (square.Build(), [_brushPreviewMat]));
        ShowShape();
    }

    /// <summary>Scales the preview to the area that the brush changes.</summary>
    private void ScalePreview()
    {
        if (!_brushPreviewGo.Exists() || _terrainItem is null)
            return;

        // Brush size counts grid steps, so size 10 at density 2 covers 5 units. A density of zero
        // or less is taken as 1, which avoids dividing by zero.
        float density = _terrainItem.terrainJson.serializedDensitiy, side = _brushSize / (density > 0 ? density : 1);
        _brushPreviewGo.Transform.LocalScale = new Vector3(side, 1, side);
    }

    /// <summary>
    /// Uses the brush's brightness as opacity. Works on a copy of the texture: the renderer discards the pixels of textures that it draws,
    /// but the brush still needs them.
    /// </summary>
    private void ShowShape()
    {
        // Without a texture the preview keeps its plain colour.
        if (_brushPreviewMat is null || _brushTex is null)
            return;

        byte[] pixels = [.. _brushTex.Levels[0]];
        // Each pixel has four bytes. The right side is evaluated before the assignment, so a first
        // byte of 80 gives 255, 255, 255, 80.
        for (int i = 0; i < pixels.Length; i += 4)
            (pixels[i], pixels[i + 1], pixels[i + 2], pixels[i + 3]) = (byte.MaxValue, byte.MaxValue, byte.MaxValue, pixels[i]);
        _brushPreviewMat.Set(BaseMap, new Texture(new TextureInfo(_brushTex.Width, _brushTex.Height, PixelFormat.Rgba8) { Wrap = TextureWrap.Clamp }, [pixels]) { FromBundle = true });
    }

    private void DestroyPreview()
    {
        if (_brushPreviewGo.Exists())
            _brushPreviewGo.Destroy();
        // The material is released separately from the object. Clearing both fields lets the next
        // stroke create a new preview.
        _brushPreviewMat?.Dispose();
        (_brushPreviewGo, _brushPreviewMat) = (null, null);
    }
}
