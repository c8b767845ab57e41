using Vantrel.Core;
using Xunit;

namespace Vantrel.Tests.Data.Profile;

public sealed class CipherTests
{
    private static readonly DES Cipher = new([0x09, 0x06, 0x08, 0x0b, 0x07, 0x0a, 0x06, 0x09]);

    /// <summary>Published examples: each uses other bits of the permutations and boxes.</summary>
    [Theory]
    [InlineData(0x133457799BBCDFF1, 0x0123456789ABCDEF, 0x85E813540F0AB405)]
    [InlineData(0x0101010101010101, 0x95F8A5E5DD31D900, 0x8000000000000000)]
    [InlineData(0x8001010101010101, 0x0000000000000000, 0x95A8D72813DAA94D)]
    [InlineData(0x7CA110454A1A6E57, 0x01A1D6D039776742, 0x690F5B0D9A26939B)]
    [InlineData(0x0131D9619DC1376E, 0x5CD54CA83DEF57DA, 0x7A389D10354BD271)]
    [InlineData(0x07A1133E4A0B2686, 0x0248D43806F67172, 0x868EBB51CAB4599A)]
    [InlineData(0x3849674C2602319E, 0x51454B582DDF440A, 0x7178876E01F19B2A)]
    [InlineData(0x04B915BA43FEB5B6, 0x42FD443059577FA2, 0xAF37FB421F8C4095)]
    public void Blocks_are_those_of_the_standard(ulong key, ulong plain, ulong packed) =>
        Assert.Equal(packed, DES.Crypt(plain, DES.RoundKeys(key)));

    /// <summary>Made by another program.</summary>
    [Theory]
    [InlineData("kestrel_bay_dim", "Der Panzer fährt, 坦克 123", "9trzNJvq2J6+yHYtLWFFME4b8tXCNye9CzmejglStXI=")]
    [InlineData("ab1", "", "IG27qwdV/9c=")]
    public void Texts_are_those_of_any_other_implementation(string key, string text, string packed)
    {
        Assert.Equal(packed, Cipher.DesEncrypt(text, key));
        Assert.Equal(text, Cipher.DesDecrypt(packed, key));
    }

    [Theory]
    [InlineData("")]
    [InlineData("no Base64")]
    [InlineData("AAAA")]
    [InlineData("9trzNJvq2J4=")]
    public void What_was_not_packed_here_gives_an_empty_text(string packed) => Assert.Equal("", Cipher.DesDecrypt(packed, "kestrel_bay_dim"));
}
