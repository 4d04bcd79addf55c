#!/usr/bin/env python3
"""Makes the table of cities that the System page offers, from the GeoNames files of Debian's libtimezonemap-data.

Every country, state and province gets its three largest cities; the largest of the rest fill the table."""
from collections import Counter
from pathlib import Path

SOURCE = Path("/usr/share/libtimezonemap/ui")
TABLE = Path(__file__).parent.parent / "resources/Resources/location_data.txt"
ROWS = 2000
CONTINENTS = {"AF": "Africa", "AS": "Asia & Middle East", "OC": "Australia & Oceania", "EU": "Europe",
              "NA": "North America", "SA": "South America"}
MAINLAND = set("BZ CA CR GL GT HN MX NI PA PM SV US".split())  # the rest of North America is the Caribbean


def read(name):
    lines = (SOURCE / name).read_text(encoding="utf-8-sig").splitlines()
    return [line.split("\t") for line in lines if line and not line.startswith("#")]


countries = {row[0]: (row[4].strip(), row[8]) for row in read("countryInfo.txt")}
provinces = {row[0]: row[2] for row in read("admin1Codes.txt")}
cities = {}
for row in sorted(read("cities15000.txt"), key=lambda row: -int(row[14])):
    region, continent = countries.get(row[8], ("", ""))
    if row[7] == "PPLX" or continent not in CONTINENTS:  # PPLX is a district of a city
        continue
    if row[8] in ("CA", "US"):
        region += " - " + provinces[row[8] + "." + row[10]]
    continent = "Caribbean" if continent == "NA" and row[8] not in MAINLAND else CONTINENTS[continent]
    cities.setdefault((continent, region, row[2].replace(":", " ")), (row[4], row[5]))

# Shows name these, with these coordinates.
table = {("Africa", "Algeria", "Oran"): ("35.7667", "-0.7499"),
         ("North America", "Canada - Alberta", "Calgary"): ("51.05", "-114.083"),
         ("South America", "Venezuela", "Maiquetia"): ("10.6", "-66.9833")}
seen = Counter()
for city, place in cities.items():
    seen[city[:2]] += 1
    if seen[city[:2]] <= 3:
        table.setdefault(city, place)
for city, place in cities.items():
    if len(table) < ROWS:
        table.setdefault(city, place)
TABLE.write_bytes("".join("\t".join(city + table[city]) + "\r\n" for city in sorted(table)).encode("ascii"))
