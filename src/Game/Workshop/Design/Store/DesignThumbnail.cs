namespace Vantrel.Core;

/// <summary>Renders the thumbnail of a design, from the same direction as the pictures of tanks.</summary>
public static class DesignThumbnail
{
    private const int Width = 640, Height = 360;
    private const float FieldOfView = 37;

    /// <summary>
    /// Position at which the vehicle is rendered. It is so high above any map that neither objects nor fog of the map are visible.
    /// </summary>
    private static readonly Vector3 RenderOrigin = new(0, 8000, 0);

    /// <summary>Direction from the vehicle to the camera.</summary>
    private static readonly Vector3 View = Vector3.Normalize(new Vector3(-5.28f, 1.22f, 6.55f));

    private static readonly Color Backdrop = new(0.105f, 0.115f, 0.12f);

    /// <summary>Renders the thumbnail as a JPEG. Null if this process does not render, or if that fails.</summary>
    public static async Task<byte[]?> AsyncRender(DIYUserDefined design)
    {
        if (!SceneHost.Current.Service<RenderPipeline>().World.IsDrawn)
            return null;

        DIYVehicle? vehicle = await DIYCreateVehicleUtil.AsyncCreateVehicle(design.GetDeepCopied(), null, isBindComponents: false, isAsyncNextframe: false);
        if (vehicle is null)
            return null;

        try
        {
            vehicle.Instance.Transform.SetPose(RenderOrigin, Quaternion.Identity);
            await Frame.Next();
            return await Photograph(vehicle) is { } picture ? await Work.Run(picture.ToJpeg, "writing a picture") : null;
        }
        finally
        {
            SceneNodeManager.ObjectDestroy(vehicle.Instance);
        }
    }

    private static Task<PixelBlock?> Photograph(DIYVehicle vehicle)
    {
        // Collect the renderers from the scene, since parts do not list their generated wheels.
        LayerMask seen = LayerMask.Of(SceneLayers.DefaultLayer, SceneLayers.VehicleRig);
        Vector3[] corners = [.. vehicle.Instance.Collect<MeshRenderer>()
            .Where(renderer => renderer is { Enabled: true, Mesh: not null, Materials.Count: > 0 } && seen.Has(renderer.Object.Layer))
            .SelectMany(static renderer => CornersOf(renderer.Bounds))];
        var target = new RenderTexture(Width, Height, PixelFormat.Rgba8Srgb) { Name = "picture of a design" };
        SceneObject eye = Scene.Create("DesignCam"), light = ThumbnailLight.Create();
        eye.Add<Camera>(camera =>
        {
            (camera.Enabled, camera.PostProcess, camera.Target, camera.FieldOfView) = (false, false, target, FieldOfView);
            (camera.Clear, camera.Background) = (ClearMode.Color, Backdrop);
            camera.CullingMask = seen;
            camera.Transform.SetPose(FitCameraPosition(corners), Turn.Look(-View));
        }).Render();
        eye.DestroyNow();
        light.DestroyNow();

        var picture = new TaskCompletionSource<PixelBlock?>();
        SceneHost.Current.Service<RenderPipeline>().Device.Read(target, new RectInt(0, 0, Width, Height), pixels =>
        {
            target.Dispose();
            picture.SetResult(pixels);
        });
        return picture.Task;
    }

    private static IEnumerable<Vector3> CornersOf(Bounds box) =>
        Enumerable.Range(0, 8).Select(i => new Vector3((i & 1) == 0 ? box.Min.X : box.Max.X, (i & 2) == 0 ? box.Min.Y : box.Max.Y, (i & 4) == 0 ? box.Min.Z : box.Max.Z));

    /// <summary>The camera position from which the whole vehicle just fits into the picture.</summary>
    private static Vector3 FitCameraPosition(Vector3[] corners)
    {
        if (corners.Length == 0)
            return RenderOrigin + View * 10;

        const float margin = 1.04f;
        float up = MathF.Tan(FieldOfView * Turn.ToRadians / 2) / margin, aside = up * Width / Height;
        Quaternion look = Turn.Look(-View);
        Vector3 right = Vector3.Transform(Vector3.UnitX, look), above = Vector3.Transform(Vector3.UnitY, look);

        // Find how far the vehicle reaches towards each edge of the picture. The camera looks at the middle between opposite edges.
        (float Low, float High) x = GetScreenExtent(right, aside), y = GetScreenExtent(above, up);
        Vector3 middle = right * ((x.High + x.Low) / 2) + above * ((y.High + y.Low) / 2);
        return middle + View * MathF.Max((x.High - x.Low) / 2 / aside, (y.High - y.Low) / 2 / up);

        (float Low, float High) GetScreenExtent(Vector3 axis, float slope) =>
            (corners.Min(corner => Vector3.Dot(corner, axis) - slope * Vector3.Dot(corner, View)), corners.Max(corner => Vector3.Dot(corner, axis) + slope * Vector3.Dot(corner, View)));
    }
}
