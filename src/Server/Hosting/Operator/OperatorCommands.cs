/*
 * Parses the operator's command line and carries out commands against the database. RunAsync
 * checks the words against the usage table, opens a service scope for the call and picks the
 * command by its first word. Commands on players and packages go through WithPlayerAsync and
 * WithPackageAsync, which look up the target and refuse an unknown one before anything is changed.
 * A refusal travels as a BadDataException whose message is the answer, and OperatorPipe passes it
 * to the caller marked as refused.
 */
using System.Globalization;
using System.Text;
using Microsoft.AspNetCore.Identity;
using Vantrel.Server.Pages;

namespace Vantrel.Server;

/// <summary>The operator's commands: each is a word on the command line, with its arguments. The answer is for the terminal.</summary>
public sealed class OperatorCommands(IServiceScopeFactory scopes, IAccounts accounts, AccountSessions sessions, Catalogue catalogue, TimeProvider time)
{
    private const string AboutSpaces = "Put names with spaces in quotation marks.";

    /// <summary>
    /// The usage text is also the grammar: CheckWords reads it up to the first double space, so
    /// keep at least two spaces before a description and single ones between the arguments. A new
    /// command needs a row here and a case in RunAsync.
    /// </summary>
    private static readonly (string Name, string Usage)[] All =
    [
        ("ban", "ban PLAYER [DAYS]             keeps a player out, permanently if you give no DAYS"),
        ("unban", "unban PLAYER"),
        ("moderator", "moderator PLAYER [no]         lets a player remove posts and judge reports. To ban in a review, they first enter \"GM op\" in the console of their game"),
        ("reset", "reset PLAYER                  prints a link that sets a new password"),
        ("block", "block PACKAGE [no]            takes a package away from everybody"),
        ("feature", "feature PACKAGE [no]          shows it first in the workshop and in the garage"),
        ("install", "install PACKAGE [no]          gives it to every player of this server"),
        ("pin", "pin POST [no]"),
        ("remove", "remove ID                     takes away a post, a shared design by its code, or a skin"),
        ("load", "load FILE                     replaces campaigns, shop, promotions, release notes and terms, and adds posts, see docs/server.md"),
        ("links", "links                         lists the links that players have submitted for campaigns"),
        ("approve", "approve LINK [no]")
    ];

    public static string Help =>
        "Without a command, the server starts. Settings, such as --Data FOLDER, are in docs/server.md.\n"
        + "Commands, with names or e-mail addresses for players and ids for the rest:\n"
        + string.Join('\n', All.Select(static command => "  " + command.Usage));

    /// <summary>
    /// "help" is named apart because it has no row in the table. Case counts: "Ban" is no command.
    /// </summary>
    public static bool Has(string name) => name == "help" || Array.Exists(All, command => command.Name == name);

    /// <summary>Separates the words of a command from the settings.</summary>
    public static (string[] Words, string[] Settings) Split(string[] args)
    {
        List<string> words = [], settings = [];
        bool isValue = false;
        foreach (string arg in args)
        {
            // A name without "=" claims the next argument as its value, even one that starts with
            // "--". So "--Data x ban Red" gives the settings "--Data", "x" and the words "ban",
            // "Red", while after "--Data=x" the next argument is judged afresh.
            bool isName = !isValue && arg.StartsWith("--", StringComparison.Ordinal);
            (isName || isValue ? settings : words).Add(arg);
            isValue = isName && !arg.Contains('=');
        }

        return ([.. words], [.. settings]);
    }

    /// <summary>
    /// Carries out a command and returns the answer. Throws <see cref="BadDataException"/> with the answer if that is impossible.
    /// </summary>
    public async Task<string> RunAsync(string[] words)
    {
        CheckWords(words);
        await using AsyncServiceScope scope = scopes.CreateAsyncScope();
        IServiceProvider services = scope.ServiceProvider;
        ServerDb db = services.GetRequiredService<ServerDb>();
        // A missing argument becomes an empty string, which then goes through the same lookup as a
        // wrong name.
        string what = words.ElementAtOrDefault(1) ?? "";
        // Leaving out the third word means yes. CheckWords has already refused anything but "no"
        // where the usage has "[no]".
        bool yes = words.ElementAtOrDefault(2) != "no";
        switch (words.FirstOrDefault())
        {
            case "ban" or "unban":
                int days = Bans.MaxDays;
                // NumberStyles.None takes digits only, so "-1", "1.5" and a number too large for
                // an int are refused rather than read as some other length.
                if (words.Length > 2 && !int.TryParse(words[2], NumberStyles.None, CultureInfo.InvariantCulture, out days))
                    throw new BadDataException($"'{words[2]}' is not a number of days. {AboutSpaces}");
                // A larger number is cut to the maximum, which the answer below reports as
                // permanent, just as when no days are given.
                days = Math.Min(days, Bans.MaxDays);
                return await WithPlayerAsync(db, what, async player =>
                {
                    // Unban goes the same way as ban, with an end that is long past.
                    await accounts.BanAsync(player.Id, words[0] == "ban" ? Bans.EndOf(time.GetUtcNow(), days) : DateTimeOffset.UnixEpoch);
                    return words[0] != "ban" ? $"{player.NickName} may come back."
                        : days == Bans.MaxDays ? $"{player.NickName} is banned permanently." : $"{player.NickName} is banned for {days} {(days == 1 ? "day" : "days")}.";
                });

            case "moderator":
                return await WithPlayerAsync(db, what, async player =>
                {
                    player.Role = yes ? UserRole.Moderator : UserRole.Player;
                    // Save before the connections end, or a game that reconnects quickly could
                    // still be given the old role.
                    await db.SaveChangesAsync();

                    // End the player's connections, since the lobby still has the old role. The game reconnects by itself.
                    sessions.End(player.Id);
                    return $"{player.NickName} is {(yes ? "a moderator" : "a player")}.";
                });

            case "reset":
                // The link is built on the server's address up to any "#"; an address without one
                // is used whole.
                return await WithPlayerAsync(db, what, player => ForgetPassModel.LinkForAsync(player,
                    services.GetRequiredService<UserManager<Account>>(), services.GetRequiredService<ServerAddress>().ForFriends.Split('#')[0]));

            case "block":
                return await WithPackageAsync(db, what, async package =>
                {
                    package.IsBlocked = yes;
                    // Blocking reaches the stored files of all the package's builds, and "no"
                    // releases them again. The update of the files runs at once, while the
                    // package's own flag waits for the save in WithPackageAsync.
                    List<string> files = await db.Set<PackageBuild>().Where(build => build.Guid == what).Select(build => build.FileId).ToListAsync();
                    await db.Set<StoredFile>().Where(file => files.Contains(file.Id)).ExecuteUpdateAsync(set => set.SetProperty(file => file.IsBlocked, yes));
                });
            case "feature":
                return await WithPackageAsync(db, what, package => Task.FromResult(package.IsFeatured = yes));
            case "install":
                return await WithPackageAsync(db, what, package => Task.FromResult(package.IsPreinstalled = yes));

            case "pin":
                // The update returns the number of rows it changed, so zero means that no post has
                // this id.
                return await db.Set<ForumPost>().Where(post => post.Id == what)
                    .ExecuteUpdateAsync(set => set.SetProperty(post => post.PinScope, yes ? ForumPost.PinnedEverywhere : ForumPost.Unpinned)) > 0
                    ? "Done."
                    : throw Missing("post", what);
            case "remove":
                // The kinds are tried in turn, and the first that removes something ends the
                // search. Only the design code is put in upper case; the other ids must be typed
                // exactly.
                return await services.GetRequiredService<Forum>().RemovePostAsync(by: null, what)
                    || await services.GetRequiredService<SharedDesigns>().RemoveAsync(by: null, what.ToUpperInvariant())
                    || await services.GetRequiredService<Skins>().RemoveAsync(by: null, what) ? "Removed." : throw Missing("post, design or skin", what);

            case "load":
                return await services.GetRequiredService<SiteLoader>().LoadAsync(what);
            case "links":
                return await ListLinksAsync(db);
            case "approve":
                // Text that is not a plain number and an id for which JudgeAsync returns null end
                // in the same refusal.
                return long.TryParse(what, NumberStyles.None, CultureInfo.InvariantCulture, out long link)
                    && await services.GetRequiredService<Campaigns>().JudgeAsync(link, yes) is { } answer ? answer : throw Missing("link", what);
            case "help":
                return Help;
            default:
                // An unknown word, or none at all, counts as refused, whereas "help" gives the
                // same text as a normal answer.
                throw new BadDataException(Help);
        }
    }

    /// <summary>Refuses extra words. Without this a command could hit somebody else: "Red Fox" is two words, and there may be a player "Red".</summary>
    private static void CheckWords(string[] words)
    {
        // For a name without a row, Find returns an empty tuple and the usage becomes "". The loop
        // is then skipped, and RunAsync deals with the name.
        string usage = Array.Find(All, command => command.Name == words.FirstOrDefault()).Usage?.Split("  ")[0] ?? "";
        string[] known = usage.Split(' ');
        for (int i = 1; i < words.Length && usage.Length > 0; i++)
        {
            // "unban Red Fox" fails as its usage has only two words, and "moderator Red Fox"
            // because "Fox" is not "no". "ban Red Fox" passes here, but RunAsync refuses "Fox" as
            // a number of days. Missing words are not checked.
            if (i >= known.Length || known[i] == "[no]" && words[i] != "no")
                throw new BadDataException($"'{words[i]}' is not part of \"{usage}\". {AboutSpaces}");
        }
    }

    private static BadDataException Missing(string kind, string name) => new($"There is no {kind} {name}.");

    private static async Task<string> WithPlayerAsync(ServerDb db, string who, Func<Account, Task<string>> action)
    {
        string key = Account.KeyOf(who), email = who.ToUpperInvariant();
        // One name may match several accounts, through the nickname, its key or the e-mail
        // address. True sorts last, so the descending order puts an exact nickname first.
        if (await db.Set<Account>().Where(account => account.NickName == who || account.NickKey == key || account.NormalizedEmail == email)
            .OrderByDescending(account => account.NickName == who).FirstOrDefaultAsync() is { } player)
            return await action(player);

        // Reached only when no account matches, so a registered name that starts with "Guest " is
        // still found above.
        throw who.StartsWith("Guest ", StringComparison.OrdinalIgnoreCase)
            ? new BadDataException($"There is no player {who}. Guests can only be banned while reviewing a report, and can return with an account.")
            : Missing("player", who);
    }

    private async Task<string> WithPackageAsync(ServerDb db, string guid, Func<Package, Task> change)
    {
        if (await db.Set<Package>().FindAsync(guid) is not { } package)
            throw Missing("package", guid);
        await change(package);
        await db.SaveChangesAsync();
        // Invalidate only after the save, or the catalogue could be read again with the old
        // values.
        catalogue.Invalidate();
        return "Done.";
    }

    private static async Task<string> ListLinksAsync(ServerDb db)
    {
        // Lists at most 200 links, lowest id first; later ones appear when earlier ones no longer
        // wait. The id at the start of a line is what "approve" takes. The join leaves out links
        // whose account no longer exists.
        var links = await (from link in db.Set<CampaignLink>()
                           join account in db.Set<Account>() on link.UserId equals account.Id
                           where link.State == LinkState.Waiting
                           orderby link.Id
                           select new { link.Id, link.Slug, account.NickName, link.Url }).Take(200).ToListAsync();
        var text = new StringBuilder();
        foreach (var link in links)
            text.AppendLine(CultureInfo.InvariantCulture, $"{link.Id}  {link.Slug}  {link.NickName}  {link.Url}");
        return text.Length == 0 ? "No links are waiting." : text.ToString().TrimEnd();
    }
}
