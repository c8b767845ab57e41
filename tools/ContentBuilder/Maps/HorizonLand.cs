namespace Vantrel.ContentBuilder;

/// <summary>The land beyond the hills around a map, as pilots see it: so far away that woods and fields are only patches of colour.</summary>
public static class HorizonLand
{
    public const float Size = 96_000;

    private const int Cells = 256, Texels = 2048;

    public static GroundMaps Of(MapFile file, LandUse use)
    {
        var heights = new ScalarGrid(Size, Cells, use.FarHeight);
        var cover = new GroundCover(file, use);
        return new GroundMaps(heights, Texels, (position, texel) => cover.FarAway(position, heights[position], heights.SlopeAt(position, Size / Cells), texel));
    }
}
