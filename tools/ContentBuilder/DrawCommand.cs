namespace Vantrel.ContentBuilder;

/// <summary>"draw": shows whoever makes a vehicle what it looks like, inside and out, and what is wrong with its armour.</summary>
public static class DrawCommand
{
    private const string Folder = "out/pictures";
    private const int TextureSize = 2048, Width = 1280, Height = 720;

    public static int Run(CommandLine line)
    {
        Directory.CreateDirectory(Folder);
        List<Tank> tanks = line.Words.Select(path => TankBuilder.Build(SourceFile.Read<VehicleFile>(path))).ToList();
        foreach (Tank tank in tanks)
            Draw(tank);
        if (tanks.Count > 1)
            DrawTogether(tanks);
        return tanks.Count > 0 ? 0 : 1;
    }

    private static void Draw(Tank tank)
    {
        string id = tank.File.Id;
        int[] triangles = [.. Enumerable.Range(0, ChartMesh.LevelCount).Select(tank.CountTriangles)];
        Console.WriteLine($"{id}: {tank.Sections.Sum(section => section.Armour.Count)} plates, {tank.Sections.Sum(section => section.Modules.Count)} modules, triangles by level {string.Join(' ', triangles)}");
        foreach (string fault in ArmourCheck.FindFaults(tank).Take(10))
            Console.WriteLine($"  {fault}");

        Preview outside = TankPictures.Outside(tank, TextureSize);
        Save($"{id}-front", outside, TankPictures.Front(tank));
        Save($"{id}-rear", outside, TankPictures.Rear(tank));
        Save($"{id}-wheels", outside, TankPictures.Wheels);
        (Preview inside, Preview.Camera camera) = TankPictures.Inside(tank);
        Save($"{id}-inside", inside, camera);
    }

    private static void DrawTogether(List<Tank> tanks)
    {
        const int columns = 2, cellWidth = 800, cellHeight = 450, samples = 3, rowBytes = cellWidth * 4;
        int rows = (tanks.Count + columns - 1) / columns;
        byte[] sheet = new byte[columns * rowBytes * rows * cellHeight];
        for (int i = 0; i < tanks.Count; i++)
        {
            byte[] cell = TankPictures.Outside(tanks[i], TextureSize).Render(cellWidth, cellHeight, TankPictures.Compared(tanks[i]), samples);
            for (int y = 0; y < cellHeight; y++)
                Array.Copy(cell, y * rowBytes, sheet, ((i / columns * cellHeight + y) * columns + i % columns) * rowBytes, rowBytes);
        }

        Save("roster", sheet, columns * cellWidth, rows * cellHeight);
    }

    private static void Save(string name, Preview preview, Preview.Camera camera) =>
        Save(name, preview.Render(Width, Height, camera, samplesPerSide: 2), Width, Height);

    private static void Save(string name, byte[] pixels, int width, int height)
    {
        string path = Path.Combine(Folder, name + ".png");
        File.WriteAllBytes(path, Preview.ToPng(pixels, width, height));
        Console.WriteLine($"  {path}");
    }
}
