using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Mvc;

namespace Vantrel.Server.Pages;

[Authorize]
public sealed class ClanModel(Clans clans) : SitePage
{
    public MyClanInfo? Mine { get; private set; }
    public List<ClanMemberItem> Members { get; private set; } = [];

    /// <summary>Only the leader sees them.</summary>
    public List<ClanMemberItem> Outcasts { get; private set; } = [];

    public async Task OnGetAsync()
    {
        Mine = await clans.OfAsync(Me!.Id);
        if (Mine is null)
            return;

        Members = (await clans.MembersAsync(Mine.id, 1, Clan.MostMembers)).Members;
        if (Mine.Role == ClanRole.Leader)
            Outcasts = await clans.OutcastsAsync(Mine.id);
    }

    public async Task<IActionResult> OnPostFoundAsync(string name = "", string description = "", string color = "") => await ShowAsync(await clans.FoundAsync(Me!.Id, name, description, color));

    public async Task<IActionResult> OnPostAppointAsync(string member, ClanRole role) => await ShowAsync(await clans.AppointAsync(Me!.Id, member, role));

    public async Task<IActionResult> OnPostPutAsync(string member) => await ShowAsync(await clans.RemoveAsync(Me!.Id, member));

    public async Task<IActionResult> OnPostLetInAsync(string member) => await ShowAsync(await clans.LetInAsync(Me!.Id, member));

    public async Task<IActionResult> OnPostLeaveAsync()
    {
        if (await clans.MembershipAsync(Me!.Id) is not { } me)
            return await ShowAsync(WebCode.NotFound);
        return await ShowAsync(me.Role == ClanRole.Leader ? await clans.DissolveAsync(Me.Id) : await clans.LeaveAsync(Me.Id, me.ClanId));
    }

    private async Task<IActionResult> ShowAsync(int code)
    {
        if (code == WebCode.Ok)
            return Finish(T["WebSaved"], "/clan");
        await OnGetAsync();
        return Refuse(TextFor(code));
    }
}
