/*
 * Draws small scenes through DrawnScene and judges the pictures by colour and brightness at points
 * given as fractions of the picture. One test moves a box by two bones and a blend shape, the
 * other projects a decal onto one of two surfaces. Both cameras look straight down from a height
 * of 10, so world x runs across the picture, and IsMagenta tells paint from grey or white.
 */
using System.Numerics;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SkinAndDecalTests
{
    private static readonly Color Magenta = new(1, 0, 1);

    [Fact]
    public void A_skin_follows_its_bone_and_its_shape_and_so_does_its_shadow()
    {
        using var scene = new DrawnScene();
        scene.Camera.Transform.SetPose(new Vector3(0, 10, 0), Turn.Euler(90, 0, 0));
        scene.Sun.Transform.LocalRotation = Turn.Euler(45, 0, 0);
        scene.AddGround(Color.White);
        var builder = new MeshBuilder();
        builder.AddBox(Vector3.Zero, new Vector3(2, 0.1f, 2));
        Mesh box = builder.Build("box");
        Transform bone = Scene.Create("bone").Transform;
        SkinnedMeshRenderer skin = Scene.Create("skin").Add<SkinnedMeshRenderer>();
        (skin.Bones, skin.Materials) = ([skin.Transform, bone], [DrawnScene.Plain(Magenta)]);
        // The two bones weigh half each, so a bone at (8, 4, 0) and a skin at the origin carry the
        // box to (4, 2, 0). The shape adds -8 in x at full weight, which the same blend turns into
        // (-4, 2, 0).
        skin.Mesh = new Mesh(box.Positions, box.Indices)
        {
            Bones = [new Bone("root", Matrix4x4.Identity), new Bone("bone", Matrix4x4.Identity)],
            BoneNumbers = [.. box.Positions.Select(static _ => new BoneNumbers(0, 1, 0, 0))],
            BoneWeights = [.. box.Positions.Select(static _ => new Vector4(0.5f, 0.5f, 0, 0))],
            BlendShapes = [new BlendShape("aside", [.. box.Positions.Select(static _ => new Vector3(-8, 0, 0))])]
        };

        bone.Position = new Vector3(8, 4, 0);
        scene.Draw();
        Picture bent = scene.Draw();
        Assert.Equal((true, false), (IsMagenta(bent.At(0.74f, 0.5f)), IsMagenta(bent.At(0.5f, 0.5f))));
        // The darker of two mirrored points counts, so the check holds whichever way the slanted
        // sun throws the shadow.
        Assert.True(Math.Min(bent.Brightness(0.7f, 0.68f), bent.Brightness(0.7f, 0.32f)) < bent.Brightness(0.3f, 0.68f) * 0.8f, "it throws no shadow");

        skin.SetShapeWeight(0, 1);
        Picture shaped = scene.Draw();
        Assert.Equal((false, true), (IsMagenta(shaped.At(0.74f, 0.5f)), IsMagenta(shaped.At(0.26f, 0.5f))));
    }

    [Fact]
    public void A_decal_paints_its_receiver_within_its_box_and_nothing_beside_it()
    {
        using var scene = new DrawnScene();
        scene.Pipeline.Add(new DecalFeature());
        scene.Camera.Transform.SetPose(new Vector3(0, 10, 0), Turn.Euler(90, 0, 0));
        scene.AddGround(new Color(0.4f, 0.4f, 0.4f));
        MeshRenderer plate = scene.AddBox(new Vector3(4, 0, 0), new Vector3(8, 0.1f, 8), new Color(0.4f, 0.4f, 0.4f));
        var paint = new Material(Shaders.Get("decal"));
        paint.Set(ShaderProperty.Id("Base_Map"), new Texture(new TextureInfo(1, 1, PixelFormat.Rgba8Srgb), [[255, 0, 255, 255]]) { FromBundle = true });
        Scene.Create("decal").Add<DecalProjector>(decal => (decal.Material, decal.Size, decal.Receivers) = (paint, new Vector3(8, 8, 1), [plate])).Transform.LocalRotation = Turn.Euler(90, 0, 0);

        scene.Draw();
        Picture picture = scene.Draw();
        // The decal spans x from -4 to 4 and the plate x from 0 to 8. So 0.4 shows ground inside
        // the box that is no receiver, 0.6 the plate inside the box, and 0.8 the plate beyond it.
        Assert.Equal([false, true, false], ((float[])[0.4f, 0.6f, 0.8f]).Select(x => IsMagenta(picture.At(x, 0.5f))));
    }

    private static bool IsMagenta(Color seen) => seen.R > seen.G + 0.15f && seen.B > seen.G + 0.15f;
}
