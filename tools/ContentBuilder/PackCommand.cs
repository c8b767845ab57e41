using Vantrel.Core;

namespace Vantrel.ContentBuilder;

/// <summary>"pack": makes a package from a mod's folder of sources.</summary>
public static class PackCommand
{
    public static async Task<int> Run(CommandLine line)
    {
        if (line.Words.Count == 0 || !Enum.TryParse(line.Text("--as") ?? "modpack", ignoreCase: true, out PackageForm form))
        {
            Console.Error.WriteLine("pack needs the folder of a mod; --as takes modpack, folder or builtin.");
            return 1;
        }

        TypeNames.AddAll(typeof(GameStart).Assembly);
        using var terminal = new Terminal();
        var packer = new ModPacker(line.Words[0], line.Word(1, "out/mods")) { Form = form, WithManifestBundle = line.Text("--manifest") == "true" };
        IReadOnlyList<string> problems = await packer.Pack(terminal);
        foreach (string problem in problems)
            Console.Error.WriteLine(problem);
        if (problems.Count == 0)
            Console.WriteLine(Path.GetFullPath(packer.Result));
        return problems.Count == 0 ? 0 : 1;
    }
}
