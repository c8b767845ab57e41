using System.IO.Hashing;
using System.Runtime.InteropServices;

namespace Vantrel.Core;

/// <summary>Merges deformable parts with equal armour, material and slot into one mesh. Their shape does not change in battle.</summary>
internal static class DeformableMeshBatcher
{
    /// <param name="vehicleName">Part of the key in the cache of merged meshes.</param>
    /// <param name="bindings">The parts, in their places and shapes.</param>
    /// <param name="templates">Models of the parts. Equal materials are recognised by these, since each painted part has its own copies.</param>
    public static void Merge(string vehicleName, DIYRuntimeBindingData[] bindings, Dictionary<DIYBaseData, SceneObject> templates)
    {
        var alike = bindings.Where(static binding => binding is { baseData: DIYProceduralMeshData, reference.renderers: [{ Mesh: not null }, ..] }).GroupBy(binding =>
        {
            var part = (DIYProceduralMeshData)binding.baseData;
            return (binding.attachedSlot, part.GetArmor(binding.rule), part.GetIsIntermittentArmor(binding.rule), templates[part].Get<DIYBaseReference>()!.renderers[0].Material);
        });
        foreach (var group in alike.Where(static group => group.Count() > 1))
        {
            ProceduralMeshCache[] caches = [.. group.Select(binding => new ProceduralMeshCache
            {
                armor = group.Key.Item2,
                isIntermittent = group.Key.Item3,
                mesh = binding.reference!.renderers[0].Mesh!,
                sharedMaterials = [.. binding.reference.renderers[0].Materials],
                meshTRS = binding.reference.renderers[0].Transform,
                binding = binding
            })];
            MeshRenderer merged = DIYCombineMeshManager.Instance.CombineMeshCaches(vehicleName, KeyOf(caches), caches).Get<MeshRenderer>()!;
            merged.Object.Layer = caches[0].meshTRS.Object.Layer;
            foreach (DIYRuntimeBindingData binding in group)
            {
                binding.reference!.renderers[0].Mesh = DIYCombineMeshManager.Instance.Empty;
                binding.reference.renderers = [];
            }

            caches[0].binding.reference!.renderers = [merged];
        }
    }

    /// <summary>Hash of the meshes' positions, since a design can change under the same name.</summary>
    private static string KeyOf(ProceduralMeshCache[] caches)
    {
        var hash = new XxHash3();
        Matrix4x4.Invert(caches[0].binding.attachedSlot!.Matrix, out Matrix4x4 toSlot);
        foreach (ProceduralMeshCache cache in caches)
        {
            hash.Append(MemoryMarshal.AsBytes<Vector3>(cache.mesh.Positions));
            hash.Append(MemoryMarshal.AsBytes<Matrix4x4>([cache.meshTRS.Matrix * toSlot]));
        }

        return $"{hash.GetCurrentHashAsUInt64():x16}";
    }
}
