namespace Vantrel.Core;

/// <summary>A type of object that is scattered over the ground, and the rules for its placement.</summary>
[StoredName("WorldAsset")]
public sealed class WorldAsset : RecordAsset
{
    /// <summary>The templates. One of them is chosen at random for each position.</summary>
    public List<SceneObject> prefabs = [];
    public bool isRuleActive = true;
    public int maxCount = 50;

    /// <summary>Whether to align the object with the normal of the ground.</summary>
    public bool isOnTerrainNormal;

    /// <summary>Scale of the objects. Each is up to <see cref="scaleRange"/> larger or smaller.</summary>
    public float scale = 1, scaleRange;
    public bool isRandomRotate;
    public Axis rotateAxis;

    /// <summary>Maximum random offset from the cell.</summary>
    public Vector3 randomPositionRange;
    public WorldAssetCondition worldAssetCondition = new();
}

public sealed class WorldAssetCondition
{
    /// <summary>
    /// Restricts placement to cells where the red channel of <see cref="noise"/>, stretched over all cells, is at least
    /// 0.5. The texture must keep its pixels.
    /// </summary>
    public bool hasNoiseTexture;
    public Texture? noise;
    public float minAngle, maxAngle = 30, minHeight, maxHeight = 500;

    /// <summary>Minimum distance between two objects of this type, in metres.</summary>
    public float minDistance = 30;

    /// <param name="x">With <paramref name="y"/>, the place among the cells, from 0 to 1.</param>
    public bool isSatisfyCondition(float x, float y, float slope, float height) =>
        slope >= minAngle && slope <= maxAngle && height >= minHeight && height <= maxHeight && (!hasNoiseTexture || GetNoise(x, y) >= 0.5f);

    /// <summary>The noise at this place; 0 if the texture cannot be read.</summary>
    public float GetNoise(float x, float y)
    {
        if (noise is not { Levels: [var pixels, ..], Info.Format: PixelFormat.R8 or PixelFormat.Rg8 or PixelFormat.Rgba8 or PixelFormat.Rgba8Srgb })
            return 0;

        int column = Math.Clamp((int)MathF.Round(noise.Width * x), 0, noise.Width - 1), row = Math.Clamp((int)MathF.Round(noise.Height * y), 0, noise.Height - 1);
        return pixels[(row * noise.Width + column) * noise.Info.Format.UnitBytes()] / 255f;
    }
}
