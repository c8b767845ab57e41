/*
 * Poses a person's body and face, puts the weapon where the grip holds it, and merges all three
 * into one mesh for the preview ray tracer. The local Add bakes the transforms into the vertices
 * and stores one Texel for each. That list and the merged vertices share their numbering, so both
 * must grow together.
 */
namespace Vantrel.ContentBuilder;

/// <summary>Renders a soldier's preview picture: on the meadow, with a weapon before the chest.</summary>
public static class SoldierPicture
{
    /// <summary>
    /// Factors that brighten skin and clothes: the game's sun is brighter than that of pictures. Clothes need less, since the fine patterns that
    /// darken them in the game are left out.
    /// </summary>
    private const float SkinLight = 1.35f, Worn = 1.15f;

    public static PreviewRayTracer.Camera Front { get; } = new(new Vector3(-1.2f, 1.55f, 2.95f), new Vector3(-0.02f, 1.4f, 0.08f), 18.5f);

    public static PreviewRayTracer Of(PersonFile person, HandWeaponFile weapon)
    {
        var figure = new Figure(person);
        (SkeletonPose pose, RigidTransform held) = new WeaponGrip(weapon.Points).Carried;
        Matrix4x4[] bones = pose.GetSkinningMatrices();
        var whole = new ChartMesh();
        var looks = new List<Texel>();
        var chart = new Chart(1, 1, default, static (_, _) => default);
        Matrix4x4 size = Matrix4x4.CreateScale(figure.Scale), unit = Matrix4x4.CreateScale(1 / figure.Scale);

        Add(figure.Bodies[0], corner => Bent(figure.Bodies[0], corner), Worn, roughness: 0.9f, metal: 0);
        Add(figure.Faces[0], corner => Bent(figure.Faces[0], corner), SkinLight, roughness: 0.6f, metal: 0);
        // The grip's place is in the unscaled person's space, so the scale comes last and enlarges
        // the weapon together with its distance from the origin.
        Matrix4x4 inHands = Matrix4x4.CreateFromQuaternion(held.Rotation) * Matrix4x4.CreateTranslation(held.Position) * size;
        Add(new WeaponModel(weapon.Parts, weapon.Points.Place).ToMesh(weapon.Id), _ => inHands, Worn, roughness: 0.5f, metal: 0.2f);
        return new PreviewRayTracer(whole, atlas: null) { Looks = looks };

        Matrix4x4 Bent(Mesh mesh, int corner)
        {
            (BoneNumbers bone, Vector4 weight) = (mesh.BoneNumbers![corner], mesh.BoneWeights![corner]);
            // Matrices apply from left to right: the corner shrinks to the skeleton's own scale,
            // follows the weighted blend of its four bones, then grows to the person's size.
            return unit * (bones[bone.A] * weight.X + bones[bone.B] * weight.Y + bones[bone.C] * weight.Z + bones[bone.D] * weight.W) * size;
        }

        void Add(Mesh mesh, Func<int, Matrix4x4> poseOf, float light, float roughness, float metal)
        {
            // Taken before the loop adds vertices, since the mesh's indices count from its own
            // first corner.
            int first = whole.Vertices.Count;
            for (int corner = 0; corner < mesh.Positions.Length; corner++)
            {
                Matrix4x4 at = poseOf(corner);
                whole.Add(Vector3.Transform(mesh.Positions[corner], at), Vector3.Normalize(Vector3.TransformNormal(mesh.Normals![corner], at)), chart, default);
                looks.Add(new Texel(((Vector4)mesh.Colors![corner]).AsVector3() * light, 1, roughness, metal, 0, 0));
            }

            whole.Triangles.AddRange(mesh.Indices.Select(corner => first + corner));
        }
    }
}
