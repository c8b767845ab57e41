/*
 * Supplies the instance records for one mesh of a chain, taking every step-th link from the first.
 * PrepareInstances must come before Write: it reads the chain's bounds, which completes the job
 * that positions the links, and returns the number of records.
 */
namespace Vantrel.Engine;

/// <summary>The links of a chain that have the same mesh: every one, every second one and so on.</summary>
internal sealed class ChainPart(ChainRenderer chain, int first, int step) : IInstanceSource
{
    public RenderItem Item { get; set; } = null!;
    public Bounds InstanceBounds { get; private set; }
    /// <summary>
    /// Two mirrorings cancel out: a negative scale on a mirrored object gives a positive product.
    /// </summary>
    public bool IsMirrored => chain.LinkScale is var scale && scale.X * scale.Y * scale.Z * chain.Transform.Matrix.GetDeterminant() < 0;

    public int PrepareInstances()
    {
        InstanceBounds = chain.Bounds;
        // Rounds up: with 10 links and step 3, first 0 gives 4 links (0, 3, 6, 9), while first 1
        // and first 2 give 3 each.
        return Math.Max(0, (chain.Links.Length - first + step - 1) / step);
    }

    public void Write(Span<InstanceRecord> records, in InstanceLook look)
    {
        ReadOnlySpan<WorldPose> links = chain.Links;
        Matrix4x4 matrix = Matrix4x4.CreateScale(chain.LinkScale);
        ref readonly Matrix4x4 home = ref chain.Transform.Matrix;
        bool isScaled = chain.LinkScale != Vector3.One;
        for (int i = 0; i < records.Length; i++)
        {
            ref readonly WorldPose link = ref links[first + i * step];
            Matrix4x4 pose = Matrix4x4.CreateFromQuaternion(link.Rotation);
            pose.Translation = link.Position;
            // Row vectors apply the left matrix first: scale, then the link's pose, then the
            // object's transform.
            records[i] = new InstanceRecord((isScaled ? matrix * pose : pose) * home, look);
        }
    }
}
