global using Microsoft.EntityFrameworkCore;
global using Vantrel.Protocol;
