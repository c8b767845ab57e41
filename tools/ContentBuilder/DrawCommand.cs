/*
 * Renders PNG pictures of the vehicles whose files are named on the command line, and prints their
 * counts and faults. Run sorts the paths into aircraft and tanks, and both Draw overloads print
 * before they render. A tank gets separate pictures, an aircraft one sheet of four views, and
 * several tanks also share a sheet for comparison. The pictures end in the last Save, which relies
 * on Run having created the folder.
 */
namespace Vantrel.ContentBuilder;

/// <summary>"draw": makes pictures of vehicles, and lists their faults.</summary>
public static class DrawCommand
{
    private const string Folder = "out/pictures";
    private const int TextureSize = 2048, Width = 1280, Height = 720;

    public static int Run(CommandLine line)
    {
        Directory.CreateDirectory(Folder);
        // The parent folder alone decides the kind: aircraft/x.json is an aircraft, and other
        // paths are read as tanks. GetFullPath lets a bare file name count too when the current
        // directory is called aircraft. A key without paths yields an empty sequence.
        ILookup<bool, string> flies = line.Words.ToLookup(path => Path.GetFileName(Path.GetDirectoryName(Path.GetFullPath(path))) == "aircraft");
        foreach (string path in flies[true])
            Draw(new Airframe(SourceFile.Read<AircraftFile>(path)));

        List<Tank> tanks = flies[false].Select(path => TankBuilder.Build(SourceFile.Read<VehicleFile>(path))).ToList();
        foreach (Tank tank in tanks)
            Draw(tank);
        if (tanks.Count > 1)
            DrawTogether(tanks);
        // Counts groups, not paths: 0 without paths, else 1 or 2. Faults found in a vehicle do not
        // change the exit code.
        return flies.Count > 0 ? 0 : 1;
    }

    private static void Draw(Tank tank)
    {
        string id = tank.File.Id;
        int[] triangles = [.. Enumerable.Range(0, ChartMesh.LevelCount).Select(tank.CountTriangles)];
        Console.WriteLine(
            $"{id}: {tank.Sections.Sum(section => section.Armour.Count)} plates, " +
            $"{tank.Sections.Sum(section => section.Modules.Count)} modules, triangles by level {string.Join(' ', triangles)}");
        foreach (string fault in ArmourCheck.FindFaults(tank).Take(10))
            Console.WriteLine($"  {fault}");

        // One tracer serves the three outside pictures; only the camera changes.
        PreviewRayTracer outside = TankPictures.Outside(tank, TextureSize);
        Save($"{id}-front", outside, TankPictures.Front(tank));
        Save($"{id}-rear", outside, TankPictures.Rear(tank));
        Save($"{id}-wheels", outside, TankPictures.Wheels);
        (PreviewRayTracer inside, PreviewRayTracer.Camera camera) = TankPictures.Inside(tank);
        Save($"{id}-inside", inside, camera);
    }

    private static void Draw(Airframe frame)
    {
        // Three indices make a triangle, so 36 indices count as 12.
        int[] triangles = [.. frame.Assembled().Levels.Select(level => level.Count / 3)];
        Console.WriteLine($"{frame.File.Id}: {frame.Skin.Plates.Count} plates, {frame.Modules.Count} modules, triangles by level {string.Join(' ', triangles)}");
        foreach (string fault in AircraftCheck.FindFaults(frame))
            Console.WriteLine($"  {fault}");

        var pictures = new AircraftPictures(frame, Livery.Bake(frame, TextureSize / 2));
        PreviewRayTracer.Camera[] views = [pictures.Front, pictures.Rear, pictures.Side, pictures.Top];
        SaveSheet(frame.File.Id, views.Length, samples: 2, view => (pictures.Preview, views[view]));
    }

    private static void DrawTogether(List<Tank> tanks) =>
        SaveSheet("roster", tanks.Count, samples: 3, i => (TankPictures.Outside(tanks[i], TextureSize), TankPictures.Compared(tanks[i])));

    private static void SaveSheet(string name, int count, int samples, Func<int, (PreviewRayTracer Preview, PreviewRayTracer.Camera Camera)> viewOf)
    {
        const int columns = 2, cellWidth = 800, cellHeight = 450, rowBytes = cellWidth * 4;
        // Rounds up: 3 pictures need 2 rows, and the unused cell keeps its zero bytes.
        int rows = (count + columns - 1) / columns;
        byte[] sheet = new byte[columns * rowBytes * rows * cellHeight];
        for (int i = 0; i < count; i++)
        {
            (PreviewRayTracer preview, PreviewRayTracer.Camera camera) = viewOf(i);
            byte[] cell = preview.Render(cellWidth, cellHeight, camera, samples);
            // Copies line by line, since a line of the sheet spans both columns. With i = 3 and y
            // = 0, the target is (450 * 2 + 1) * 3200 = 2,883,200: second row, right cell.
            for (int y = 0; y < cellHeight; y++)
                Array.Copy(cell, y * rowBytes, sheet, ((i / columns * cellHeight + y) * columns + i % columns) * rowBytes, rowBytes);
        }

        Save(name, sheet, columns * cellWidth, rows * cellHeight);
    }

    private static void Save(string name, PreviewRayTracer preview, PreviewRayTracer.Camera camera) =>
        Save(name, preview.Render(Width, Height, camera, samplesPerSide: 2), Width, Height);

    private static void Save(string name, byte[] pixels, int width, int height)
    {
        string path = Path.Combine(Folder, name + ".png");
        File.WriteAllBytes(path, PreviewRayTracer.ToPng(pixels, width, height));
        Console.WriteLine($"  {path}");
    }
}
