/*
 * Runs the content builder from the command line. The first argument chooses a command, which gets
 * the remaining ones as a CommandLine and returns the exit code. Problems with content or files
 * end as a described message on the error stream and exit code 1.
 */
using Frontend.Runtime;
using Vantrel.ContentBuilder;

const string help = """
    Makes the game's data from content/.

      build [source] [output]     what is missing or out of date; usually content and out/game
        --quality 1024|2048       texels along the side of a vehicle's texture
        --fonts true              pack fonts for Chinese, Japanese and Korean even if this system has some
        --only <pattern>          just these, changed or not; for instance "vehicles/*"

      pack <folder> [output]      a mod from loose files; it goes to out/mods
        --as modpack|folder|builtin   an archive for mods/Installs, a folder for mods, or one with an index
        --manifest true           put the list of which bundles need which into a separate bundle

      samples [output]            what a new server offers its players; it goes to out/samples

      draw <vehicle file> [more]  pictures of vehicles, without building them; they go to out/pictures
      map <map file> [more]       maps from above, with the ways for tanks, starting points and zones

      lua-api [page]              what scripts can call, for docs/lua-api.md
      texts [language]            how many texts of each language, or which of one, still show in English
    """;

// The screens of the online layer are built along with the others.
OnlineLayer.Register();
// Stands before the try block because both handlers name the work in their message.
string work = args.FirstOrDefault("ContentBuilder");
try
{
    // A player who starts the game from its sources runs the content builder first, before the game can report missing libraries.
    if (SystemLibraries.DescribeMissing(hasWindow: false) is { } missing)
        throw new ContentException(missing);

    switch (args.FirstOrDefault())
    {
        case "build":
            // Awaiting here, rather than returning the task, lets the handlers below catch what
            // the command throws later on.
            return await BuildCommand.Run(new CommandLine(args[1..]));
        case "pack":
            return await PackCommand.Run(new CommandLine(args[1..]));
        case "samples":
            return await SampleShelf.Run(new CommandLine(args[1..]));
        case "draw":
            return DrawCommand.Run(new CommandLine(args[1..]));
        case "map":
            return MapCommand.Run(new CommandLine(args[1..]));
        case "lua-api":
            return LuaApiCommand.Run(new CommandLine(args[1..]));
        case "texts":
            return TextsCommand.Run(new CommandLine(args[1..]));
        // Reached without arguments as well as with an unknown command; both count as failure.
        default:
            Console.WriteLine(help);
            return 1;
    }
}
catch (ContentException problem)
{
    // A file is passed along only if it is the sole argument after the command, as in "draw" with
    // one vehicle. With several it would be unclear which one failed, and a folder does not pass
    // File.Exists.
    Console.Error.WriteLine(problem.Describe(args.Length == 2 && File.Exists(args[1]) ? args[1] : null, work));
    return 1;
}
catch (Exception e) when (e is IOException or UnauthorizedAccessException)
{
    // Wrapped so that it reads like other content problems. Exceptions of other kinds are not
    // caught.
    Console.Error.WriteLine(new ContentException(e.Message).Describe(null, work));
    return 1;
}
