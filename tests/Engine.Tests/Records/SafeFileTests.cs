/*
 * Checks how SafeFile replaces and reads a file with a spare copy, how KeyValueStore keeps small
 * values on disk, and where the game's folders lie. Save and Load wrap SafeFile for the first
 * tests: a save leaves the former content in ".bak", and a load falls back on it when Parse
 * reports bad data. Each test case has a new folder, so files left beside the save come from the
 * test itself.
 */
using System.Text;
using Vantrel.Engine;
using Xunit;

namespace Vantrel.Tests;

public sealed class SafeFileTests
{
    private readonly string _path = Path.Combine(TestHome.NewFolder(), "progress.json");

    [Fact]
    public void A_damaged_save_is_kept_and_its_spare_copy_survives_the_next_save()
    {
        Save("first");
        // From here on the file holds "second" and the spare copy "first".
        Save("second");
        Assert.Equal("second", Load());

        File.WriteAllText(_path, "torn");
        Assert.Equal("first", Load());
        Assert.Equal("torn", File.ReadAllText(_path + ".unreadable"));

        // An ordinary save would make the former content the spare copy. Here that is the torn
        // text, and it must not push out "first", the last good one.
        Save("third");
        Assert.Equal("third", Load());
        Assert.Equal("first", File.ReadAllText(_path + ".bak"));
    }

    /// <summary>YamlDotNet wraps every exception in its own.</summary>
    [Fact]
    public void A_good_save_stays_in_its_place_if_there_is_no_memory_to_read_it()
    {
        Save("first");
        Save("second");
        // Lack of memory says nothing about the file, whether it comes bare or wrapped. The read
        // must fail with an IOException and not fall back on "first" or set the good file aside.
        foreach (Exception fault in (Exception[])[new OutOfMemoryException(), new BadDataException("line 1", new OutOfMemoryException())])
            Assert.Throws<IOException>(() => SafeFile.TryRead<string>(_path, _ => throw fault, out string? _));
        Assert.Equal("second", Load());
    }

    [Fact]
    public void A_failing_writer_leaves_the_old_file_alone()
    {
        Save("first");
        Assert.Throws<InvalidOperationException>(() => SafeFile.Replace(_path, stream =>
        {
            // One byte is written before the failure, so a writer working directly on the old file
            // would already have spoilt it.
            stream.WriteByte(1);
            throw new InvalidOperationException();
        }));
        Assert.Equal("first", Load());
    }

    [Fact]
    public void Small_values_are_there_at_the_next_start()
    {
        var store = new KeyValueStore(_path);
        store.Set("name", "Ünal");
        store.Set("count", 3);
        store.Set("gone", 1);
        store.Delete("gone");

        // A new store knows only what is on disk, so each Set must have been written without a
        // separate call to save.
        store = new KeyValueStore(_path);
        Assert.Equal(("Ünal", 3, false), (store.GetString("name"), store.GetInt("count"), store.Has("gone")));
        // A value of the other kind counts as absent: "name" holds text, so GetInt returns the
        // given 7.
        Assert.Equal((7, "none"), (store.GetInt("name", 7), store.GetString("count", "none")));

        // Plants a leftover copy that still holds the name. Deleting must clear such copies too,
        // so that only the file itself remains at the end.
        File.WriteAllText(_path + ".unreadable", "Ünal");
        store.DeleteAllBut("count", "never stored");
        store = new KeyValueStore(_path);
        Assert.Equal((false, 3), (store.Has("name"), store.GetInt("count")));
        Assert.Equal([_path], Directory.GetFiles(Path.GetDirectoryName(_path)!));
    }

    [Fact]
    public void Games_that_run_at_once_leave_each_others_small_values_alone()
    {
        // Both stores open before anything is written, so neither learns of the other's values by
        // loading them.
        KeyValueStore first = new(_path), second = new(_path);
        first.Set("server", "ours");
        first.Set("account.name", "Ana");
        first.Set("account.key", 1);
        // Writing out only its own memory would wipe the first store's three values. The new one
        // has to be added to what the file holds by now.
        second.Set("window", "full");
        var next = new KeyValueStore(_path);
        Assert.Equal(("ours", "Ana", 1, "full"), (next.GetString("server"), next.GetString("account.name"), next.GetInt("account.key"), next.GetString("window")));
        Assert.False(second.Has("server"));

        // One account's key must not be combined with the other's name.
        second.Set("account.key", 2);
        next = new KeyValueStore(_path);
        Assert.Equal(("ours", false, 2), (next.GetString("server"), next.Has("account.name"), next.GetInt("account.key")));

        // What the player deletes in one game must not come back because the other still has it in memory.
        second.DeleteAllBut("window");
        Assert.Equal("""{"window":"full"}""", File.ReadAllText(_path));
        // The first store still remembers "server" and its account, but only the value just set
        // may go to the file.
        first.Set("sound", 1);
        Assert.Equal("""{"window":"full","sound":1}""", File.ReadAllText(_path));
    }

    [Fact]
    public void Everything_that_is_written_lies_below_the_chosen_home() =>
        Assert.All([GamePaths.Saves, GamePaths.Mods, GamePaths.User, GamePaths.Screenshots], folder =>
        {
            Assert.StartsWith(TestHome.Folder, folder);
            Assert.True(Directory.Exists(folder));
        });

    private void Save(string text) => SafeFile.Replace(_path, Encoding.UTF8.GetBytes(text));

    private string Load()
    {
        Assert.True(SafeFile.TryRead(_path, Parse, out string? text));
        return text;
    }

    /// <summary>
    /// Stands in for a real parser: any text passes except "torn", which is reported as bad data.
    /// </summary>
    private static string Parse(byte[] content) =>
        Encoding.UTF8.GetString(content) is var text and not "torn" ? text : throw new BadDataException("it is torn");
}
