/*
 * Shows the player's clan and carries out what they do there: founding, appointing, removing,
 * readmitting, leaving and dissolving. Each post passes the player's own id to Clans, which does
 * the work and returns a code, and Answer turns that code into the page's reply. ShowAsync loads
 * the clan first, since the member lists depend on it.
 */
using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

[Authorize]
public sealed class ClanModel(Clans clans) : SitePage
{
    public MyClanInfo? Mine { get; private set; }
    public List<ClanMemberItem> Members { get; private set; } = [];

    /// <summary>Players who were excluded from the clan. Only the leader sees them.</summary>
    public List<ClanMemberItem> Outcasts { get; private set; } = [];

    public Task<IActionResult> OnGetAsync() => ShowAsync();

    protected override async Task<IActionResult> ShowAsync()
    {
        Mine = await clans.OfAsync(Me!.Id);
        // A player without a clan still gets the page, with Mine null and both lists empty.
        if (Mine is null)
            return Page();

        // Page 1 with the largest member count as its size gets the list in a single call.
        Members = (await clans.MembersAsync(Mine.id, 1, Clan.MaxMembers)).Members;
        if (Mine.Role == ClanRole.Leader)
            Outcasts = await clans.OutcastsAsync(Mine.id);
        return Page();
    }

    public async Task<IActionResult> OnPostFoundAsync(string name = "", string description = "", string color = "") =>
        Answer(await clans.FoundAsync(Me!.Id, name, description, color));

    public async Task<IActionResult> OnPostAppointAsync(string member, ClanRole role) => Answer(await clans.AppointAsync(Me!.Id, member, role));

    public async Task<IActionResult> OnPostPutAsync(string member) => Answer(await clans.RemoveAsync(Me!.Id, member));

    public async Task<IActionResult> OnPostLetInAsync(string member) => Answer(await clans.LetInAsync(Me!.Id, member));

    public async Task<IActionResult> OnPostLeaveAsync(string clan = "") => Answer(await clans.LeaveAsync(Me!.Id, clan));

    public async Task<IActionResult> OnPostDissolveAsync(string clan = "") => Answer(await clans.DissolveAsync(Me!.Id, clan));

    /// <summary>
    /// Only WebCode.Ok leads back to the clan page; other codes become a refusal with their text.
    /// </summary>
    private IActionResult Answer(int code) => code == WebCode.Ok ? Finish(T["WebSaved"], "/clan") : Refuse(TextFor(code));
}
