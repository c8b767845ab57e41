namespace Vantrel.Core.Data;

/// <summary>A plate or panel whose shape the player changes with a few controls. Each control moves a group of its vertices.</summary>
[StoredName("Vantrel.Core.Data.DIYProceduralMeshData")]
public sealed class DIYProceduralMeshData : DIYBaseData
{
    /// <summary>The vertices of the mesh, merged by position.</summary>
    public MeshPair[] meshPairs = [];

    // Transforms used by the authoring tool.
    public Matrix4x4 worldToLocalMatrix;
    public Matrix4x4 localToWorldMatrix;

    /// <summary>How often the texture repeats in a metre.</summary>
    public float uvScale = 0.1f;
    public MeshControlPair[] meshControlPairs = [];

    /// <summary>In millimetres.</summary>
    public int armor = 100;
    public bool isIntermittentArmor;

    /// <summary>The mesh of the part's model, from which each shape is made.</summary>
    [NotStored] private Mesh? _sourceMesh;

    protected override DIYUserCustomizeBaseProperty CreateOwnProperty() =>
        new DIYUserCustomizeProceduralMeshProperty(meshControlPairs, armor, isIntermittentArmor, isEmptyValues: false);

    public int GetArmor(DIYUserDefined.Rule rule) =>
        rule.GetCustomProperties(out DIYUserCustomizeProceduralMeshProperty? property) && property.armor.isEnabled ? property.armor.GetValue() : armor;

    public bool GetIsIntermittentArmor(DIYUserDefined.Rule rule) =>
        rule.GetCustomProperties(out DIYUserCustomizeProceduralMeshProperty? property) && property.isIntermittentArmor.isEnabled;

    public override Task AsyncBuildInstance(DIYRuntimeBindingData binding, bool isBindComponents)
    {
        DIYBaseReference reference = binding.reference!;
        if (reference.renderers is not [var renderer, ..])
            return Task.CompletedTask;

        // Use the part's own transform and not the slot's, since most parts are moved or rotated on their slot.
        Transform middle = reference.Transform;
        reference.DestroyOwnedMeshes();
        Mesh mesh = renderer.Mesh = ApplyMesh(middle, renderer, binding.rule, reference.ownedMeshes);
        RefreshCollider(middle, renderer, binding.rule, reference.ownedMeshes);
        if (reference.HitBoxs is not [var plate, ..])
            reference.HitBoxs = [plate = CreatePlate(renderer)];

        plate.Object.Get<MeshRenderer>()!.Mesh = plate.Object.Get<MeshCollider>()!.Mesh = mesh;
        reference.SetOwnArmour(0, GetArmor(binding.rule));
        plate.hitBoxType = GetIsIntermittentArmor(binding.rule) ? HitBox.EHitBoxType.IntermittentArmor : HitBox.EHitBoxType.Simple;
        if (!isBindComponents)
        {
            binding.FitEditBox(mesh);
            reference.ShowArmour();
        }

        return Task.CompletedTask;
    }

    /// <summary>Creates a mesh in the shape that the rule defines.</summary>
    /// <param name="slotTransform">Provides the axes and the origin for controls that move vertices along an axis.</param>
    /// <param name="renderer">Renderer of the part. In the first call it provides the original mesh. It is not changed.</param>
    /// <param name="rule">Holds a value for each control.</param>
    /// <param name="ownedMeshes">List to which the new mesh is added.</param>
    public Mesh ApplyMesh(Transform slotTransform, MeshRenderer renderer, DIYUserDefined.Rule rule, List<Mesh> ownedMeshes)
    {
        Mesh source = _sourceMesh ??= renderer.Mesh!;
        Vector3[] positions = rule.GetCustomProperties(out DIYUserCustomizeProceduralMeshProperty? property)
            ? Deformed(source, slotTransform, renderer.Transform, property)
            : source.Positions;
        var shaped = new Mesh(positions, source.Indices) { Name = source.Name, Normals = MeshNormals.Smooth(positions, source.Indices), SubMeshes = source.SubMeshes };
        Mesh mesh = UVMapper.BoxUV(shaped, renderer.Transform, uvScale);
        ownedMeshes.Add(mesh);
        return mesh;
    }

    /// <summary>Gives the part a collider in its shape, if the rule asks for one.</summary>
    public void RefreshCollider(Transform slotTransform, MeshRenderer renderer, DIYUserDefined.Rule rule, List<Mesh> ownedMeshes)
    {
        if (!rule.GetCustomProperties(out DIYUserCustomizeProceduralMeshProperty? property))
            return;

        bool isEnabled = property.isColliderEnabled.isEnabled;
        MeshCollider? collider = renderer.Object.Get<MeshCollider>() ?? (isEnabled ? renderer.Object.Add<MeshCollider>(static made => made.Convex = true) : null);
        if (collider is null)
            return;

        collider.Enabled = isEnabled;
        if (isEnabled)
            collider.Mesh = ApplyMesh(slotTransform, renderer, rule, ownedMeshes);
    }

    private static HitBox CreatePlate(MeshRenderer renderer)
    {
        SceneObject node = Scene.Create("HitBox", renderer.Transform);
        node.Transform.SetLocalPose(Vector3.Zero, Quaternion.Identity);
        node.Add<MeshRenderer>();
        return VehicleHitBoxImportUtil.SetupHitBox(node);
    }

    private Vector3[] Deformed(Mesh source, Transform slot, Transform mesh, DIYUserCustomizeProceduralMeshProperty property)
    {
        Vector3[] positions = [.. source.Positions], offsets = new Vector3[positions.Length];
        foreach ((MeshControlPair control, FloatToggleableProperty value) in meshControlPairs.Zip(property.properties))
        {
            foreach (MeshPair pair in control.controlMeshPairIndex.Select(index => meshPairs[index]))
            {
                Vector3 offset = value.isEnabled ? GetDirection(control, pair) * value.GetValue() : Vector3.Zero;
                foreach (int corner in pair.verts)
                {
                    positions[corner] = pair.localPos;
                    offsets[corner] += offset;
                }
            }
        }

        for (int i = 0; i < positions.Length; i++)
            positions[i] = mesh.ToLocal(mesh.ToWorld(positions[i]) + offsets[i]);
        return positions;

        Vector3 GetDirection(MeshControlPair control, MeshPair pair)
        {
            if (control.isPivot)
                return VectorMath.NormalizeOrZero(Vector3.TransformNormal(pair.localPos - control.pivotLocalPos, mesh.Matrix));

            Vector3 axis = Vector3.Zero;
            axis[(int)control.axis] = slot.ToLocal(mesh.ToWorld(pair.localPos))[(int)control.axis] < 0 ? -1 : 1;

            // Transform the vector with the matrix. A rotation would swap the sides of mirrored parts.
            return VectorMath.NormalizeOrZero(Vector3.TransformNormal(axis, slot.Matrix));
        }
    }
}

/// <summary>All vertices of a mesh that share one position.</summary>
public struct MeshPair
{
    public int[] verts;
    public Vector3 localPos;
}
