using System.Numerics;
using Vantrel.ContentBuilder;
using Xunit;

namespace Vantrel.Tests.Content;

/// <summary>Text that a player writes into the texture of a skin must be readable on the vehicle.</summary>
public sealed class SkinLayoutTests
{
    private const int Texels = 512;

    [Theory, InlineData("panther_g"), InlineData("t34_85")]
    public void The_paint_of_a_tank_is_not_mirrored(string id)
    {
        Tank tank = TankBuilder.Build(SourceFile.Read<VehicleFile>(Path.Combine(ContentBuildTests.ContentSources, "vehicles", $"{id}.json")));
        (ChartMesh lower, ChartMesh upper) = tank.ShadeGroups();
        TextureAtlas atlas = TextureAtlas.Bake(Texels, new PaintShop(tank.File.Paint), lower, upper);
        Assert.InRange(Math.Min(ReadableShare(lower, atlas), ReadableShare(upper, atlas)), 0.99f, 1);
    }

    [Fact]
    public void The_paint_of_an_aircraft_is_not_mirrored()
    {
        var frame = new Airframe(SourceFile.Read<AircraftFile>(Path.Combine(ContentBuildTests.ContentSources, "aircraft", "il2.json")));
        Assert.InRange(ReadableShare(frame.Assembled(), Livery.Bake(frame, Texels)), 0.99f, 1);
    }

    /// <summary>
    /// Fraction of the painted area that is readable. For a viewer who faces a plate with the texture's top up, the texture's right has to be on the
    /// right.
    /// </summary>
    private static float ReadableShare(ChartMesh shape, TextureAtlas atlas)
    {
        float readable = 0, all = 0;
        foreach (Vertex[] corners in shape.Triangles.Select(index => shape.Vertices[index]).Chunk(3).Where(static corners => corners[0].Chart is { Surface: Surface.Paint, Swatch: false }))
        {
            Vector3 across = Vector3.Cross(corners[1].Position - corners[0].Position, corners[2].Position - corners[0].Position);
            float turn = Vector2.Cross(atlas.UvOf(corners[1]) - atlas.UvOf(corners[0]), atlas.UvOf(corners[2]) - atlas.UvOf(corners[0]));

            // Right × up gives the forward direction, which leads into the plate.
            readable += Vector3.Dot(across * turn, corners[0].Normal) < 0 ? across.Length() : 0;
            all += across.Length();
        }

        return readable / all;
    }
}
