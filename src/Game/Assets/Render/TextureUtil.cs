using Vantrel.Core.AssetSystem;

namespace Vantrel.Core;

/// <summary>Creates textures from files, from the GPU, and from the shape of a model.</summary>
public static class TextureUtil
{
    private const float RayStart = 100;

    private static GraphicsDevice Device => SceneHost.Current.Service<RenderPipeline>().Device;

    /// <summary>Renders the material to the whole target, without waiting for the next frame.</summary>
    public static void Paint(RenderTexture target, Material material)
    {
        var commands = new CommandList();
        commands.SetTarget(target);
        commands.DrawFullscreen(material);
        Device.Submit(commands);
    }

    /// <summary>A copy with readable pixels, whatever the format. It takes some frames; null in a headless game.</summary>
    /// <param name="size">The copy's size, if not the original's.</param>
    public static async Task<Texture?> GetTexture2DFromRT(Texture texture, Int2? size = null)
    {
        bool isColor = texture.Info.Format is PixelFormat.Rgba8Srgb or PixelFormat.Bc1Srgb or PixelFormat.Bc3Srgb or PixelFormat.Bc7Srgb;
        using var copying = new Material(Shaders.Get("plaincopy"));
        copying.Set(AssetShaderManager.BaseMapID, texture);
        copying.SetKeyword("_TO_SRGB", isColor);
        using var plain = new RenderTexture(size?.X ?? texture.Width, size?.Y ?? texture.Height, depth: null);
        Paint(plain, copying);

        var arrival = new TaskCompletionSource<PixelBlock?>();
        Device.Read(plain, new RectInt(0, 0, plain.Width, plain.Height), arrival.SetResult);
        if (await arrival.Task is not { } block)
            return null;

        var info = new TextureInfo(plain.Width, plain.Height, isColor ? PixelFormat.Rgba8Srgb : PixelFormat.Rgba8);
        return new Texture(info, [block.Pixels]) { Name = texture.Name, KeepsPixels = true }.WithMips(texture.Info.Wrap);
    }

    /// <summary>Loads a picture. Null if it cannot be read or is not a picture; the log has the reason.</summary>
    /// <param name="prepare">May change the pixels, four bytes each. Not called on the main thread.</param>
    public static async Task<Texture?> LoadFileAsync(FileInfo file, Action<Span<byte>>? prepare = null, TextureWrap wrap = TextureWrap.Repeat)
    {
        Texture? picture = await ReadFileAsync(file, plain =>
        {
            prepare?.Invoke(plain.Levels[0]);
            return plain.WithMips(wrap);
        });
        picture?.Name = file.Name;
        return picture;
    }

    /// <summary>Loads one of the player's pictures for a list: only the scaled-down picture stays in memory.</summary>
    public static Task<UiSprite?> LoadFilePreviewAsync(FileInfo file, int longestSide) =>
        ReadFileAsync(file, whole => UiSprite.From(whole, RemoteImageDecoder.Fit(new Int2(whole.Width, whole.Height), longestSide)));

    private static async Task<T?> ReadFileAsync<T>(FileInfo file, Func<Texture, T?> use) where T : class
    {
        try
        {
            return await Work.Run(() =>
            {
                byte[] bytes = File.ReadAllBytes(file.FullName);
                return use(file.Extension.Equals(".tga", StringComparison.OrdinalIgnoreCase) ? ImageFile.ReadTga(bytes) : ImageFile.Read(bytes));
            }, $"reading {file.Name}");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            GameLog.Error(LogModule.Resource, $"Failed to read texture file {file.Name}: {e.Message}");
        }
        catch (BadDataException)
        {
            GameLog.Error(LogModule.Resource, $"Failed to decode texture file {file.Name}");
        }

        return null;
    }

    /// <summary>Renders the model from its right side in grey, by ray casts. It needs no GPU, but changes the model: pass a copy.</summary>
    public static Texture CreateThumbnail(SceneObject instance, int resolution)
    {
        Bounds box = MakeSolid(instance);
        Vector3 half = box.Extents + new Vector3(0.1f * box.Extents.Y);
        float radius = MathF.Max(half.X, MathF.Max(half.Y, half.Z)), middle = resolution / 2f;
        byte[] pixels = new byte[resolution * resolution * 4];
        for (int row = 0; row < resolution; row++)
        {
            for (int column = 0; column < resolution; column++)
            {
                var from = new Vector3(RayStart, box.Center.Y + radius * (row - middle) / middle, box.Center.Z + radius * (column - middle) / middle);
                if (!Physics.Raycast(from, -Vector3.UnitX, out RayHit hit, 2 * RayStart, 1 << SceneLayers.VehicleRig))
                    continue;

                Span<byte> pixel = pixels.AsSpan((row * resolution + column) * 4, 4);
                pixel.Fill((byte)MathF.Round(Math.Clamp(hit.Normal.X, 0, 1) * byte.MaxValue));
                pixel[3] = byte.MaxValue;
            }
        }

        return new Texture(new TextureInfo(resolution, resolution, PixelFormat.Rgba8Srgb) { Wrap = TextureWrap.Clamp }, [pixels]) { KeepsPixels = true };
    }

    /// <summary>Makes only the visible meshes of the model collide with rays.</summary>
    /// <returns>The bounding box of these meshes and the world's origin.</returns>
    private static Bounds MakeSolid(SceneObject instance)
    {
        instance.Collect<Collider>(inactive: true).ForEach(static collider => collider.Enabled = false);

        List<MeshRenderer> renderers = instance.Collect<MeshRenderer>();
        var box = new Bounds(Vector3.Zero, Vector3.Zero);
        foreach (MeshRenderer renderer in renderers.Where(static renderer => renderer.Mesh is not null))
        {
            renderer.Object.Layer = SceneLayers.VehicleRig;
            renderer.Object.Add<MeshCollider>(collider => collider.Mesh = renderer.Mesh);
            box = box.Union(renderer.Bounds);
        }

        Physics.SyncTransforms();
        return box;
    }
}
